/*
 * Keeps rows of function data by FuncID and level, and writes their cells into objects by
 * reflection. Loading fills templates_, and the fill and create methods read it, leaving the
 * change of a single field to virtual methods of the derived class. FillTemplates also depends on
 * affects_, which tells it what to copy: as long as no bindings were loaded or generated, it
 * returns nothing. LoadAffects empties templates_, so workbooks must be loaded after it.
 */
#include "framework/data/functions/FuncDataManager.h"

#include <algorithm>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/collections/CollectionsUtil.h"
#include "framework/core/collections/ObjectParts.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/CreateInstance.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextJoin.h"
#include "framework/data/functions/DummyFuncDataManager.h"
#include "framework/data/functions/FuncAttributes.h"
#include "framework/data/functions/FuncTableUtil.h"
#include "framework/io/Resource.h"
#include "framework/io/codec/CloneUtils.h"
#include "framework/io/files/CFiles.h"
#include "framework/reflect/ObjectWalks.h"
#include "framework/reflect/dynamic/DynamicTypeFactory.h"
#include "framework/reflect/xml/XmlObjects.h"

namespace Varnis {

namespace {

// The fields that get the FuncID of a function when it is applied.
DynamicMembers<FieldInfo> KeyFieldsOf(const IDynamicTypeInfo& type) {
    DynamicMembers<FieldInfo> keys = type.GetFields();
    std::erase_if(keys, [](const auto& field) {
        return PropertyUtil::GetAttribute<FuncKeyFieldAttribute>(field->Field(), true) == nullptr;
    });
    return keys;
}

// Repeated references are kept: a function named by two objects comes twice.
std::vector<Ref<FuncTable::FuncFields>> ReferencesIn(const Value& data) {
    std::vector<Ref<IFuncData>> objects;
    PropertyUtil::CollectFieldTypeValues(data, objects);
    std::vector<Ref<FuncTable::FuncFields>> references;
    for (const Ref<IFuncData>& func : objects)
        if (FuncTableUtil::HasFuncID(func))
            std::ranges::copy(func->GetFuncID()->References(), std::back_inserter(references));
    return references;
}

const TypeInfo& TypeOfTemplate(const Ref<IFuncTemplateData>& item) {
    return Value(item).Type();
}

}  // namespace

FuncDataManager& FuncDataManager::Instance() {
    if (instance_ == nullptr) {
        static auto& dummy = *new DummyFuncDataManager();
        // Needed although the constructor sets instance_ as well: the dummy is constructed only
        // once, and when a later manager has come and gone, this line alone brings it back.
        instance_ = &dummy;
    }
    return *instance_;
}

FuncDataManager::FuncDataManager(Ref<const IO::IExternalizableFactory> codec) : codec_(std::move(codec)) {
    instance_ = this;
}

FuncDataManager::~FuncDataManager() {
    // A manager that was replaced leaves its successor in place. If A and then B are constructed,
    // destroying A keeps B, while destroying B leads to the dummy even if A still exists.
    if (instance_ == this) instance_ = nullptr;
}

// ---- Loading

bool FuncDataManager::LoadAllTemplates(std::string_view root, const IO::FileFilters& filters) {
    const IO::ResourceNames folders = IO::Resource::ListDirectories(root, true);
    if (!folders || folders->empty()) return false;
    loadTemplatesRoot_ = root;
    for (const std::string& folder : *folders) LoadFolder(folder, filters);
    return true;
}

void FuncDataManager::LoadFolder(const std::string& folder, const IO::FileFilters& filters) {
    // An accepted folder is a workbook and is not searched for more folders inside it.
    if (filters.AcceptResourceDir(folder)) return LoadTemplates({folder});
    // value_or gives a vector of its own, so the loop does not depend on the temporary result of
    // ListDirectories. A folder without a listing counts as empty.
    for (const std::string& inner :
         IO::Resource::ListDirectories(folder, true).value_or(std::vector<std::string>()))
        LoadFolder(inner, filters);
}

void FuncDataManager::LoadTemplates(const std::vector<std::string>& files) {
    for (const std::string& file : files) {
        LoadTemplatesInternal(file, [this](const Ref<const FuncDataTemplate>& row) {
            // Levels of one function may come from different rows and workbooks; they all meet in
            // one map.
            if (!templates_.ContainsKey(row->FuncID)) templates_.Add(row->FuncID, {});
            templates_.Find(row->FuncID)->Add(row->FuncLevel, row);
        });
        // Reached only when the whole file has loaded. RefreshFromEditor passes loadFiles_ itself
        // as `files`; each name is then found here, so the vector does not grow while the loop
        // runs over it.
        if (std::ranges::find(loadFiles_, file) == loadFiles_.end()) loadFiles_.push_back(file);
    }
}

void FuncDataManager::LoadRows(std::string_view fileName, const Text& sheetName,
                               const std::function<void(const FuncDataTemplate& row)>& onRow) {
    LoadTemplatesInternal(fileName, [&](const Ref<const FuncDataTemplate>& row) {
        if (sheetName.IsNull() || row->SheetName == sheetName) onRow(*row);
    });
}

// ---- The functions

Ref<const FuncDataTemplate> FuncDataManager::GetTemplate(std::string_view funcID,
                                                         std::int32_t funcLevel) const {
    const auto* const levels = templates_.Find(funcID);
    return levels != nullptr ? levels->Get(funcLevel) : nullptr;
}

Ref<const FuncDataTemplate> FuncDataManager::GetTemplate(std::string_view funcID) const {
    const auto* const levels = templates_.Find(funcID);
    // begin() needs no test, because LoadTemplates puts a row into each map right after making it.
    // First means loaded first, not lowest: levels loaded as 3, 1, 2 give 3.
    return levels != nullptr ? (*levels->begin()).value : nullptr;
}

std::vector<Ref<const FuncDataTemplate>> FuncDataManager::GetAllTemplates() const {
    std::vector<Ref<const FuncDataTemplate>> all;
    for (const auto& [funcID, levels] : templates_)
        for (const auto& [level, row] : levels) all.push_back(row);
    return all;
}

// ---- Objects and their functions

void FuncDataManager::FillData(const Value& data, const OwnerFuncs& ownerFuncs) {
    if (ownerFuncs.Count() == 0) return;
    const auto rowOf = [&](const FuncFields& ffields) {
        // The level in the object's own table plays no part here. If the object names A at level 1
        // and the owner has A at 3, the row for 3 is used; if there is none, A is skipped.
        const std::int32_t* const level = ownerFuncs.Find(ffields.ID);
        return level != nullptr ? GetTemplate(ffields.ID, *level) : nullptr;
    };
    // The pointer refers to a virtual method, so the call in Fill reaches the override of the
    // derived class.
    Fill(data, rowOf, &FuncDataManager::FillDataFieldInternal);
}

void FuncDataManager::FillFromFuncID(const Value& src) {
    const auto rowOf = [&](const FuncFields& ffields) { return GetTemplate(ffields.ID, ffields.Level); };
    Fill(src, rowOf, &FuncDataManager::FillFromFuncInternal);
}

void FuncDataManager::Fill(const Value& data, const RowOf& rowOf, FillField fill, int depth) {
    // Ends the recursion with an exception before very deep nesting can use up the stack.
    if (depth == DepthLimit) throw Exception(NestingOverflow());
    // Parts come before the test for a FuncID, so they are filled even if this object names no
    // function. What a function puts into this object later is not filled in turn.
    ForEachPart(data, [&](const MemberKey&, const Value& part) {
        Fill(part, rowOf, fill, depth + 1);
        return false;
    });
    const auto func = ObjectOf<IFuncData>(data);
    if (!FuncTableUtil::HasFuncID(func)) return;
    const auto type = DynamicTypeFactory::Instance().GetTypeInfo(data.Type());
    const DynamicMembers<FieldInfo> keys = KeyFieldsOf(*type);
    // Kept here, because a function may overwrite the field that holds the table.
    const Ref<FuncTable> table = func->GetFuncID();
    // Functions apply in the order of the table, and each works on the values that earlier ones
    // left.
    for (const Ref<FuncFields>& ffields : table->References()) {
        const Ref<const FuncDataTemplate> row = rowOf(*ffields);
        if (row == nullptr) continue;
        // Set again for each row that is found, and before the row's fields. With references A, B
        // and C, of which C has no row, the key ends as B.
        if (!keys.empty()) keys.back()->SetValue(data, row->FuncID);
        ForEachFuncDataFields(*type, *row,
                              [&](const IDynamicFieldInfo& field, const FuncFieldCellData& cell) {
                                  (this->*fill)(data, field, cell, ffields.Get());
                              });
    }
}

Value FuncDataManager::CreateData(const TypeInfo& type, const FuncDataTemplate& temp) {
    const Value data = ReflectionUtil::CreateInstance(type);
    const auto dtype = DynamicTypeFactory::Instance().GetTypeInfo(type);
    if (dtype == nullptr) return data;
    const DynamicMembers<FieldInfo> keys = KeyFieldsOf(*dtype);
    if (!keys.empty()) keys.front()->SetValue(data, temp.FuncID);
    ForEachFuncDataFields(*dtype, temp, [&](const IDynamicFieldInfo& field, const FuncFieldCellData& cell) {
        // There is no reference to a function here, so the cells are taken as they are.
        FillDataFieldInternal(data, field, cell, nullptr);
    });
    return data;
}

void FuncDataManager::ForEachFuncDataFields(const IDynamicTypeInfo& dtype, const FuncDataTemplate& temp,
                                            const OnFuncDataField& action) {
    for (const auto& [name, cells] : temp.FieldsTable) {
        const auto field = dtype.GetField(name);
        // A name can have several cells, so the one that fits this type is looked up instead of
        // being taken from `cells`. Names that the type has no field for are skipped, which lets
        // one row serve different types.
        const FuncFieldCellData* const cell = temp.FindCell(dtype.DataType(), name);
        if (field != nullptr && cell != nullptr) action(*field, *cell);
    }
}

FuncDataManager::Cartridges<std::int32_t> FuncDataManager::FillTemplatesInt32(
    const OwnerFuncs& ownerFuncs, const FuncTemplates& templates) {
    return FillTemplates<std::int32_t>(ownerFuncs, templates,
                                       [](const Text& id) { return ParseNumber<std::int32_t>(id); });
}

// Works in two passes: first it clones each template that the owner's functions are bound to, then
// it fills the clones. The ids stay Values here, so that one body serves all index types of the
// FillTemplates template.
FuncDataManager::Cartridges<Value> FuncDataManager::MakeCartridges(
    const OwnerFuncs& ownerFuncs, const FuncTemplates& templates,
    const std::function<Value(const Text& id)>& toTemplateID) {
    const TypeIDTemplateMap byType = ToTypeIDTemplateMap(templates);
    Cartridges<Value> cartridges;
    for (const auto& [funcID, level] : ownerFuncs) {
        const Ref<const FuncDataTemplate> row = GetTemplate(funcID, level);
        const Ref<AffectBindingTemplateBuilder> binding = GetAffectBinding(funcID);
        // A function counts only if it has a row at the owner's level and a binding.
        if (row == nullptr || binding == nullptr) continue;
        for (const auto& [type, usages] : binding->TypeTemplateIDAffects) {
            if (!byType.ContainsKey(type)) continue;
            if (!cartridges.ContainsKey(type)) cartridges.Add(type, {});
            // The reference stays valid because nothing is added to `cartridges` until the next
            // type.
            HashMap<Value, Ref<IFuncTemplateData>>& copies = *cartridges.Find(type);
            for (const auto& [id, usage] : *usages) {
                const Value key = toTemplateID(id);
                // One copy is enough for several functions. If A and B both change template 7, A
                // makes the copy and B finds it. Ids that convert to the same key also share the
                // first copy.
                if (copies.ContainsKey(key)) continue;
                const Ref<IFuncTemplateData> source = byType[type]->Get(id);
                if (source == nullptr) {
                    log_.Info(
                        Format("{0} : Can not found Binding {1} : ", row->ToString(), type->FullName()) +
                        key.ToString());
                } else if (codec_ != nullptr) {
                    // The owner's values go into the clone, so the source can serve other owners
                    // unchanged.
                    copies.Add(key, IO::CloneUtils::Clone(codec_, source));
                }
            }
        }
    }
    // Each copy is filled once, with all functions of the owner together. Filling it once per
    // function would apply additions repeatedly. An exception ends the pass: it is logged, and the
    // copies not yet reached are returned as they were cloned.
    try {
        for (const auto& [type, copies] : cartridges)
            for (const auto& [id, copy] : copies) FillData(copy, ownerFuncs);
    } catch (const std::exception& error) {
        log_.Error(error);
    }
    return cartridges;
}

// ---- Which functions are in use

FuncDataManager::OwnerFuncs FuncDataManager::GetFuncUsage(const Value& data) const {
    OwnerFuncs usage;
    // Functions that are not loaded are left out. Put accepts a name that comes again, where Add
    // would raise an error.
    for (const Ref<FuncFields>& ffields : ReferencesIn(data))
        if (const Ref<const FuncDataTemplate> row = GetTemplate(ffields->ID))
            usage.Put(ffields->ID, row->FuncLevel);
    return usage;
}

Ref<ArrayList<Ref<FuncTable::FuncFields>>> FuncDataManager::GetFuncUsageList(const Value& data) {
    if (data.IsNull()) return nullptr;
    // A table is read directly, because ReferencesIn searches for the objects that own tables.
    const auto table = ObjectOf<FuncTable>(data);
    return MakeRef<ArrayList<Ref<FuncFields>>>(
        table != nullptr ? std::vector(table->References().begin(), table->References().end())
                         : ReferencesIn(data));
}

std::string FuncDataManager::GetFuncUsageVersionText(const FuncTemplates& templates) {
    std::string text;
    for (const Ref<IFuncTemplateData>& item : templates) {
        const auto toText = [](const Ref<FuncFields>& ffields) { return ffields->ToString(true); };
        // A template of type Buff with TemplateID 12 gives a line that begins with "Buff[12]:".
        text += Format("{0}[{1}]:{2}\n", TypeOfTemplate(item).Name(), item->GetTemplateID(),
                       CUtils::ListToString(GetFuncUsageList(item), toText));
    }
    return text;
}

FuncDataManager::TypeIDTemplateMap FuncDataManager::ToTypeIDTemplateMap(const FuncTemplates& templates) {
    TypeIDTemplateMap map;
    // A TemplateID must be unique only within its type: two types may both have a 7.
    for (const Ref<IFuncTemplateData>& item : templates)
        CollectionsUtil::GetOrNew(map, &TypeOfTemplate(item))->Add(item->GetTemplateID(), item);
    return map;
}

// ---- Affect bindings

AffectBindingsBuilder FuncDataManager::GenAffectBindings(const FuncTemplates& templates) const {
    AffectBindingsBuilder affects;
    // Field lines describe the level that was loaded first, so a field that only other levels set
    // is not listed. The bindings themselves do not depend on loaded rows.
    for (const Ref<IFuncTemplateData>& item : templates)
        affects.AddTemplate(item, [this](std::string_view funcID) { return GetTemplate(funcID); });
    return affects;
}

void FuncDataManager::LoadAffects(std::string_view func_affect_xml) {
    // loadFiles_ is kept, so RefreshFromEditor can still load the same workbooks.
    ClearTemplates();
    const Text text = IO::Resource::LoadAllText(func_affect_xml);
    const auto saved =
        text.IsNull() ? MakeRef<AffectBindings>() : XmlUtil::XmlTextToObject<Ref<AffectBindings>>(text);
    // Raised when there is text but no object comes out of it. The functions are gone by then,
    // while the earlier bindings remain.
    if (saved == nullptr) throw Exception("No affect bindings : " + std::string(func_affect_xml));
    affects_ = AffectBindingsBuilder(*saved, log_);
}

void FuncDataManager::SavingFromEditor(const FuncTemplates& templates, std::string_view func_affect_xml) {
    // Replaced before writing, so the new bindings are in use even if the file cannot be written.
    affects_ = GenAffectBindings(templates);
    IO::CFiles::WriteAllText(func_affect_xml, XmlUtil::ObjectToXmlString(affects_.ToSave()));
}

void FuncDataManager::RefreshFromEditor(const FuncTemplates& templates) {
    // The order matters: rows that were still there would clash with the same rows loaded again,
    // and the bindings take their field lines from the fresh rows.
    ClearTemplates();
    LoadTemplates(loadFiles_);
    affects_ = GenAffectBindings(templates);
}

}  // namespace Varnis
