#pragma once

#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"
#include "framework/core/types/Value.h"

// Marks that tell editing tools how to treat a type or a member.
namespace Varnis {

// The member must not stay null when its object is written.
class NotNullAttribute : public AttributeOf<NotNullAttribute> {};

// The type or the member is shown with its fields open.
class ExpandableAttribute : public AttributeOf<ExpandableAttribute> {};

// Shown, not edited.
class ReadOnlyAttribute : public AttributeOf<ReadOnlyAttribute> {};

// The int is a colour.
class Int32ColorAttribute : public AttributeOf<Int32ColorAttribute> {};

// The text is the path of a folder,
class DirectoryPathAttribute : public AttributeOf<DirectoryPathAttribute> {};

// the path of a file,
class FilePathAttribute : public AttributeOf<FilePathAttribute> {
public:
    explicit FilePathAttribute(bool isImage = false) : IsImage(isImage) {}

    bool IsImage;
};

// or the key of a text in the player's language.
class LocalizationTextAttribute : public AttributeOf<LocalizationTextAttribute> {};

// The values to choose from.
class OptionalValueAttribute : public AttributeOf<OptionalValueAttribute> {
public:
    template <class... Args>
    explicit OptionalValueAttribute(const Args&... args) : Values{Value(args)...} {}

    std::vector<Value> Values;
};

// A number, its name, or a text with several of them between ";": what the enumeration defines.
class MemberOfAttribute : public AttributeOf<MemberOfAttribute> {
public:
    explicit MemberOfAttribute(const TypeInfo& enumeration) : Enumeration(enumeration) {}

    const TypeInfo& Enumeration;
};

// The key of a row in one of these sheets; 0, -1 and an empty text stand for none. A text may hold several
// between ";", each with something of its own behind a "|".
class RowKeyAttribute : public AttributeOf<RowKeyAttribute> {
public:
    template <class... Sheets>
    explicit RowKeyAttribute(const Sheets&... sheets) : Sheets{Text(sheets)...} {}

    std::vector<Text> Sheets;
};

// The name of something in a package of windows ("CommonPackage"), among the bundles of one kind ("audio")
// or in a folder of the data root ("battle/Map"). With forms as "{0}_small", each of them is there.
class PackageItemAttribute : public AttributeOf<PackageItemAttribute> {
public:
    template <class... Forms>
    explicit PackageItemAttribute(Text package, const Forms&... forms)
        : Package(std::move(package)), Forms{Text(forms)...} {
        if (this->Forms.empty()) this->Forms.emplace_back("{0}");
    }

    Text Package;
    std::vector<Text> Forms;
};

// Of a class whose objects are the rows of a table: the field that holds their key.
class TableClassAttribute : public AttributeOf<TableClassAttribute> {
public:
    explicit TableClassAttribute(Text key) : PrimaryKey(std::move(key)) {}

    Text PrimaryKey;
};

}  // namespace Varnis
