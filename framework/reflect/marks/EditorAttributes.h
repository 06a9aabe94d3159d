#pragma once

#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"
#include "framework/core/types/Value.h"

// Marks that tell editing tools how to treat a type or a member.
namespace Varnis {

// The member must not stay null when its object is written.
class NotNullAttribute : public AttributeOf<NotNullAttribute> {};

// The type or the member is shown with its fields unfolded.
class ExpandableAttribute : public AttributeOf<ExpandableAttribute> {};

// The member is shown, but cannot be edited.
class ReadOnlyAttribute : public AttributeOf<ReadOnlyAttribute> {};

// The int is a colour.
class Int32ColorAttribute : public AttributeOf<Int32ColorAttribute> {};

// The text is the path of a folder.
class DirectoryPathAttribute : public AttributeOf<DirectoryPathAttribute> {};

// The text is the path of a file.
class FilePathAttribute : public AttributeOf<FilePathAttribute> {
public:
    explicit FilePathAttribute(bool isImage = false) : IsImage(isImage) {}

    bool IsImage;
};

// The text is the key of a text in the player's language.
class LocalizationTextAttribute : public AttributeOf<LocalizationTextAttribute> {};

// The member has one of these values.
class OptionalValueAttribute : public AttributeOf<OptionalValueAttribute> {
public:
    template <class... Args>
    explicit OptionalValueAttribute(const Args&... args) : Values{Value(args)...} {}

    std::vector<Value> Values;
};

// The member holds the number or the name of a value of this enumeration, or a text with several of them
// between ";".
class MemberOfAttribute : public AttributeOf<MemberOfAttribute> {
public:
    explicit MemberOfAttribute(const TypeInfo& enumeration) : Enumeration(enumeration) {}

    const TypeInfo& Enumeration;
};

// The member holds the key of a row in one of these sheets; 0, -1 and an empty text mean none. A text may
// hold several keys between ";", each with further data behind a "|".
class RowKeyAttribute : public AttributeOf<RowKeyAttribute> {
public:
    template <class... Sheets>
    explicit RowKeyAttribute(const Sheets&... sheets) : Sheets{Text(sheets)...} {}

    std::vector<Text> Sheets;
};

// The member names an item in a package of windows ("CommonPackage"), among the bundles of one kind
// ("audio"), or in a folder of the data root ("battle/Map"). With `Forms` such as "{0}_small", an item must
// exist for each form.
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

// Marks a class whose objects are the rows of a table. `PrimaryKey` names the field with their key.
class TableClassAttribute : public AttributeOf<TableClassAttribute> {
public:
    explicit TableClassAttribute(Text key) : PrimaryKey(std::move(key)) {}

    Text PrimaryKey;
};

}  // namespace Varnis
