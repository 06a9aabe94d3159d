/*
 * Holds the one loader of the program and the parts of a load that are the same for every template
 * class. The header's templates fetch the loader through Installed, sort their lists with the
 * order that OrderOf builds at run time, and raise their errors through the two Throw functions. A
 * loader must be set before an XLSLoader is asked for templates.
 */
#include "framework/data/tables/TemplateLoader.h"

#include "framework/core/util/Format.h"
#include "framework/core/util/TextOrder.h"

namespace Varnis {

namespace {

// The reference is created on first use and never destroyed, so it can still be used while other
// static objects are being torn down.
Ref<TemplateLoader>& Current() {
    static auto& loader = *new Ref<TemplateLoader>();
    return loader;
}

}  // namespace

const Ref<TemplateLoader>& TemplateLoader::Instance() {
    return Current();
}

// Setting null leaves the program without a loader, and Installed then throws.
void TemplateLoader::SetInstance(Ref<TemplateLoader> loader) {
    Current() = std::move(loader);
}

TemplateLoader& TemplateLoader::Installed() {
    if (Current() == nullptr) throw InvalidOperationException("No template loader is installed.");
    return *Current();
}

TemplateLoader::KeyOrder TemplateLoader::OrderOf(const TypeInfo& type, std::string_view keyField) {
    const FieldInfo* const field = type.Field(keyField);
    if (field == nullptr || field->Has(FieldFlags::Private)) return nullptr;
    switch (field->Type().Kind()) {
        case TypeKind::S32:
            return [field](const Object& a, const Object& b) {
                return field->Get(&a).Integer() < field->Get(&b).Integer();
            };
        case TypeKind::Text:
            return [field](const Object& a, const Object& b) {
                const Text left = field->Get(&a).As<Text>();
                const Text right = field->Get(&b).As<Text>();
                // A present text comes before a null one, and two nulls are equivalent. Sorting
                // needs this, since both "a before b" and "b before a" must not hold at once.
                if (left.IsNull() || right.IsNull()) return !left.IsNull() && right.IsNull();
                return CompareText(left, right) < 0;
            };
        default:
            return nullptr;
    }
}

void TemplateLoader::ThrowConvertError(const TypeInfo& type, std::string_view xlsFile,
                                       std::string_view sheetName, const Value& key,
                                       const std::exception& error) {
    // Must run inside a catch block, because std::current_exception supplies the inner exception.
    throw Exception(Format("OnLoad Error: Convert Error: Type={0} Xls={1} Sheet={2} KeyField={3} ",
                           type.FullName(), xlsFile, sheetName, key) +
                        error.what(),
                    std::current_exception());
}

void TemplateLoader::ThrowDuplicateKey(std::string_view xlsFile, std::string_view sheetName,
                                       const Value& key) {
    throw Exception(
        Format("模板Key冲突 : {0} : Sheet : {1} : Key Already Exist : {2}", xlsFile, sheetName, key));
}

}  // namespace Varnis
