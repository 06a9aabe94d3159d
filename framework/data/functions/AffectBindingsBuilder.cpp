/*
 * Records which functions change which templates, and converts that record between a saved form,
 * whose types are names, and a working form, whose types are TypeInfo pointers. AddTemplate walks
 * the tree of one template. For each function reference it finds there, it gets or makes the entry
 * for the function, then for the template's type and TemplateID, and adds lines about the fields
 * that are set. Templates can be added one after another, since entries that exist are extended
 * and not replaced.
 */
#include "framework/data/functions/AffectBindingsBuilder.h"

#include "framework/core/collections/CollectionsUtil.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Format.h"
#include "framework/data/functions/FuncDataManager.h"
#include "framework/data/functions/FuncTableUtil.h"
#include "framework/reflect/dynamic/DynamicTypeFactory.h"
#include "framework/reflect/tree/UmlDocument.h"

namespace Varnis {

namespace {

bool IsTemplateType(const TypeInfo& type) {
    return TypeOf<IFuncTemplateData>().IsAssignableFrom(type);
}

// Adds a line for each field of the node's object that the row sets: "Buffs;2;Power <- Power+".
void AddFieldsUsage(const UmlValueNode& node, const FuncTable::FuncFields& ffields,
                    const FuncDataTemplate& row, ArrayList<Text>& usage) {
    const auto type = DynamicTypeFactory::Instance().GetTypeInfo(node.Value().Type());
    FuncDataManager::ForEachFuncDataFields(
        *type, row, [&](const IDynamicFieldInfo& field, const FuncFieldCellData& cell) {
            const Ref<FuncFieldIndex> index = ffields.GetFieldIndex(field.Name());
            // A field that the reference does not mention has no index and is still listed. Only a
            // mentioned field with IsExclude is left out.
            if (index != nullptr && index->IsExclude) return;
            usage.Add(Format("{0}{1} <- {2}{3}", node.GetUMLPath(";"), field.Name(), cell.ToString(), index));
        });
}

}  // namespace

AffectBindingTemplateBuilder::AffectBindingTemplateBuilder(const AffectBindingTemplate& saved,
                                                           Log::Logger& log)
    : FuncID(saved.FuncID) {
    if (saved.TypeTemplateIDAffects == nullptr) return;
    for (const auto& [name, templates] : *saved.TypeTemplateIDAffects) {
        const TypeInfo* const type = ReflectionUtil::GetDataType(name);
        // A known type whose map is null is dropped too, with the same warning as an unknown name.
        if (type != nullptr && IsTemplateType(*type) && templates != nullptr) {
            TypeTemplateIDAffects.Add(type, templates);
        } else {
            log.WarnFormat("No templates of type {0} for the function {1}", name, FuncID);
        }
    }
}

Ref<AffectBindingTemplate> AffectBindingTemplateBuilder::ToSave() const {
    auto saved = MakeRef<AffectBindingTemplate>();
    saved->FuncID = FuncID;
    // Written by full name, because the loading constructor finds the type again through its name.
    for (const auto& [type, templates] : TypeTemplateIDAffects)
        saved->TypeTemplateIDAffects->Add(type->FullName(), templates);
    return saved;
}

bool AffectBindingTemplateBuilder::TryGetTemplateRootAffectFieldsUsage(const TypeInfo& type,
                                                                       const Text& templateID,
                                                                       Ref<AffectFieldsUsage>& usage) {
    usage = nullptr;
    // Tested before the maps are touched, so a rejected type leaves no empty entry behind.
    if (!IsTemplateType(type)) return false;
    const Ref<Templates> templates = CollectionsUtil::GetOrNew(TypeTemplateIDAffects, &type);
    // A second call with the same type and id gives the same object, so the lines of several
    // references gather in one list.
    usage = CollectionsUtil::GetOrAdd(*templates, templateID, [](const Text& id) {
        auto added = MakeRef<AffectFieldsUsage>();
        added->TemplateID = id;
        return added;
    });
    return true;
}

AffectBindingsBuilder::AffectBindingsBuilder(const AffectBindings& saved, Log::Logger& log) {
    if (saved.FuncIDAffects == nullptr) return;
    // A function saved with null gets no entry, just as if it had not been saved.
    for (const auto& [funcID, bindings] : *saved.FuncIDAffects)
        if (bindings != nullptr)
            FuncIDAffects.Add(funcID, MakeRef<AffectBindingTemplateBuilder>(*bindings, log));
}

void AffectBindingsBuilder::AddTemplate(const Ref<IFuncTemplateData>& item, const RowOf& rowOf) {
    const UmlDocument document(item);
    // A std::function and not a plain lambda, because the walk has to call itself by name.
    const std::function<void(const UmlValueNode&)> visit = [&](const UmlValueNode& node) {
        if (node.IsLeaf()) return;
        const auto func = ObjectOf<IFuncData>(node.Value());
        if (FuncTableUtil::HasFuncID(func)) {
            for (const Ref<FuncTable::FuncFields>& ffields : func->GetFuncID()->References()) {
                Ref<AffectFieldsUsage> usage;
                // The entry belongs to the template at the root, even when an object deep inside
                // names the function. If a part of template 7 names A, the entry is A, the root's
                // type, 7, and only the path in the usage lines tells where the part is. The
                // result needs no test, because the root is a template and `usage` is therefore
                // set.
                CollectionsUtil::GetOrAdd(FuncIDAffects, ffields->ID, [](const Text& id) {
                    return MakeRef<AffectBindingTemplateBuilder>(id);
                })->TryGetTemplateRootAffectFieldsUsage(document.Data().Type(), item->GetTemplateID(), usage);
                // Without a row the binding still exists, but has no field lines from this
                // reference.
                if (const auto row = rowOf(ffields->ID))
                    AddFieldsUsage(node, *ffields, *row, *usage->FieldsUsage);
            }
        }
        for (const Ref<UmlNode>& child : node.ChildNodes()) visit(*child.Cast<UmlValueNode>());
    };
    visit(*document.DocumentElement());
}

Ref<AffectBindings> AffectBindingsBuilder::ToSave() const {
    auto saved = MakeRef<AffectBindings>();
    for (const auto& [funcID, bindings] : FuncIDAffects)
        saved->FuncIDAffects->Add(funcID, bindings->ToSave());
    return saved;
}

}  // namespace Varnis
