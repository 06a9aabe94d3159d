#pragma once

#include "framework/data/functions/FuncDataManager.h"

namespace Varnis {

// Stands in for the manager of a program that has none: it finds no functions and changes nothing.
class DummyFuncDataManager : public FuncDataManager {
public:
    DummyFuncDataManager() : FuncDataManager(nullptr) {}

    bool ForEachFuncCellData(const FuncFieldCellData&, const OnFuncCellData&) override { return false; }

protected:
    void LoadTemplatesInternal(std::string_view, const OnLoadTemplate&) override {}
    void FillDataFieldInternal(const Value&, const IDynamicFieldInfo&, const FuncFieldCellData&,
                               const FuncFields*) override {}
    void FillFromFuncInternal(const Value&, const IDynamicFieldInfo&, const FuncFieldCellData&,
                              const FuncFields*) override {}
};

}  // namespace Varnis
