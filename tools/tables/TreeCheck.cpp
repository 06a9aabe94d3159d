#include "tools/tables/TreeCheck.h"

#include <algorithm>
#include <iostream>
#include <map>
#include <numeric>
#include <set>
#include <vector>

#include "framework/core/util/Format.h"
#include "framework/core/util/TextJoin.h"
#include "framework/core/util/TextUtils.h"
#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/tables/LuaTemplateLoader.h"
#include "framework/data/tables/SheetReader.h"
#include "framework/io/Resource.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/KnownNumbers.h"
#include "tables/sheets/ReadSheet.h"
#include "tables/sheets/References.h"
#include "tables/sheets/WindowTags.schema.h"
#include "tools/tables/ArtNames.h"
#include "tools/tables/CodeNames.h"
#include "tools/tables/SheetText.h"

namespace Tools::Tables {

using namespace Varnis;
using namespace Kavra::Data;

namespace {

std::vector<std::string> Listed(const IO::ResourceNames& names) {
    std::vector<std::string> sorted = names ? *names : std::vector<std::string>();
    std::ranges::sort(sorted);
    return sorted;
}

std::string CountOf(std::size_t count, std::string_view what) {
    return Format(count == 1 ? "{0} {1}" : "{0} {1}s", count, what);
}

class Check {
public:
    explicit Check(const std::string& dataRoot)
        : dataRoot_(dataRoot), root_(dataRoot + "/templates/templates_lua"), art_(dataRoot) {}

    bool Run() {
        ReadTexts();
        const auto read = [this](std::string_view workbook, std::string_view sheet, auto& rows) {
            Read(std::string(workbook), std::string(sheet), rows);
        };
        ForEachSheet(sheets_, read);
        ForEachClientSheet(sheets_, read);
        FindUnusedSheets();
        if (errors_ == 0) Start();
        for (const Row& row : rows_)
            for (const Reference& reference : ReferencesOf(row.Cells)) Follow(row, reference);
        FollowHidden();
        AskForKeepers();
        AddUpChances();
        for (const CodeName& text : CodeTexts) FindText(std::string(text.File), text.Name);
        for (const std::string_view key : OtherTexts)
            if (!named_.contains(key)) Error("lang.properties", Format("nobody reads \"{0}\"", key));
        for (const CodeName& picture : CodePictures) {
            const std::size_t slash = picture.Name.find('/');
            FindArt(std::string(picture.File), std::string(picture.Name.substr(0, slash)),
                    std::string(picture.Name.substr(slash + 1)));
        }
        for (const auto& [package, names] : placeholders_)
            Warn(package, Format("nobody has made these yet: {0}", CUtils::ListToString(names)));

        if (!art_.IsMade())
            std::cout << "The art is not made yet, so nobody looked for pictures and sounds.\n";
        std::cout << Format("{0} in {1}: {2}, {3}\n", CountOf(rows_.size(), "row"),
                            CountOf(keys_.size(), "sheet"), CountOf(errors_, "error"),
                            CountOf(warnings_, "warning"));
        return errors_ == 0;
    }

private:
    struct Row {
        std::string Place;  // "Item.xlsx/Item, row 1001"
        Value Cells;
    };

    void Error(const std::string& place, const std::string& what) {
        std::cout << place << ": " << what << "\n";
        ++errors_;
    }
    void Warn(const std::string& place, const std::string& what) {
        std::cout << place << ": warning: " << what << "\n";
        ++warnings_;
    }

    // ---- Texts

    void ReadTexts() {
        const std::vector<std::string> languages =
            Listed(IO::Resource::ListDirectories(root_ + "/lang", false));
        for (const std::string& file : {"lang.properties", "msg_code.properties"}) {
            std::map<std::string, Properties> texts;
            for (const std::string& language : languages) {
                const std::string path = Format("{0}/lang/{1}/{2}", root_, language, file);
                if (const auto found = Properties::LoadFromResource(path))
                    texts[language] = *found;
                else
                    Error(path, "is not there");
            }
            for (const auto& [language, own] : texts)
                for (const Text& key : own.Keys())
                    for (const auto& [other, others] : texts)
                        if (!others.ContainsKey(key) || others[key].View().empty())
                            Error(Format("lang/{0}/{1}", other, file), Format("has no text for {0}", key));
            if (texts_.empty()) texts_ = std::move(texts);
        }
        if (languages.empty()) Error(root_ + "/lang", "has no languages");
    }

    // A text in one language is enough, since ReadTexts has already compared the languages.
    void FindText(const std::string& place, std::string_view key) {
        named_.emplace(key);
        const auto hasText = [&](const auto& language) { return language.second.ContainsKey(key); };
        if (std::ranges::none_of(texts_, hasText))
            Error(place, Format("no language has a text for \"{0}\"", key));
    }

    // ---- Sheets

    template <class Rows>
    void Read(const std::string& workbook, const std::string& sheet, Rows& rows) {
        using RowClass = typename std::remove_cvref_t<decltype(*rows.begin())>;
        const std::string place = workbook + "/" + sheet;
        std::set<std::string>& keys = keys_[sheet];
        known_.insert(place);
        try {
            ReadSheet(TemplateLoader::XLSLoader(root_ + "/" + workbook), sheet, rows);
            if constexpr (requires { rows.Values(); }) {
                for (const auto& [key, row] : rows) AddRow(place, keys, Value(key), Value(row));
                LookAtHead(workbook, sheet,
                           TypeOf<typename std::remove_cvref_t<decltype(*rows.Values().begin())>::Element>());
            } else {
                const Text field = KeyFieldOf<typename RowClass::Element>();
                for (const auto& row : rows)
                    AddRow(place, keys, TypeOf<RowClass>().Field(field)->Get(row.Get()), Value(row));
                LookAtHead(workbook, sheet, TypeOf<RowClass>());
            }
        } catch (const std::exception& error) {
            Error(place, error.what());
        }
    }

    void AddRow(const std::string& place, std::set<std::string>& keys, const Value& key, Value row) {
        const std::string text = key.ToString();
        if (!keys.insert(text).second) Error(place, Format("the row {0} comes twice", text));
        rows_.push_back({Format("{0}, row {1}", place, text), std::move(row)});
    }

    void LookAtHead(const std::string& workbook, const std::string& sheet, const TypeInfo& type) {
        const std::string path = Format("{0}/{1}/{2}.lua", root_, workbook, sheet);
        const Ref<ILuaTable> table = Varnis::ReadSheet(IO::Resource::LoadAllText(path), nullptr);
        const std::string place = workbook + "/" + sheet;
        if (table == nullptr)
            return Error(place, "holds more than data, or a key twice, so that its rows lose their order");
        for (const Column& column : ColumnsOf(*table))
            if (type.Field(column.Name) == nullptr)
                Warn(place, Format("{0} has no field {1}", type.Name(), column.Name));
    }

    void FindUnusedSheets() {
        for (const std::string& workbook : Listed(IO::Resource::ListDirectories(root_, false))) {
            if (workbook == "lang") continue;
            for (const std::string& file :
                 Listed(IO::Resource::ListFiles(Format("{0}/{1}", root_, workbook), false))) {
                const std::string place = Format("{0}/{1}", workbook, file.substr(0, file.rfind('.')));
                if (!known_.contains(place)) Warn(place, "nobody reads this sheet");
            }
        }
    }

    // ---- References

    void Follow(const Row& row, const Reference& reference) {
        const std::string place = row.Place + ", " + reference.Column;
        const std::string& name = reference.Name;
        if (const auto key = reference.Mark.As<const RowKeyAttribute>()) {
            std::vector<std::string> sheets(key->Sheets.begin(), key->Sheets.end());
            FindRow(place, sheets, name);
        } else if (const auto item = reference.Mark.As<const PackageItemAttribute>()) {
            FindArt(place, std::string(item->Package), name);
        } else if (const auto member = reference.Mark.As<const MemberOfAttribute>()) {
            FindMember(place, member->Enumeration, name);
        } else {
            FindText(place, name);
        }
    }

    void FindRow(const std::string& place, const std::vector<std::string>& sheets, const std::string& key) {
        const auto hasRow = [&](const std::string& sheet) {
            const auto keys = keys_.find(sheet);
            if (keys == keys_.end()) throw Exception(Format("{0}: there is no sheet {1}", place, sheet));
            return keys->second.contains(key);
        };
        if (std::ranges::none_of(sheets, hasRow))
            Error(place, Format("{0} has no row {1}", sheets.front(), key));
    }

    void FindMember(const std::string& place, const TypeInfo& type, const std::string& name) {
        std::int64_t number = 0;
        const bool isNumber = TryParseNumber(name, number);
        if ((isNumber ? type.MemberOf(number) : type.MemberOf(name)) == nullptr)
            Error(place, Format("{0} has no member {1}", type.Name(), name));
    }

    void FindArt(const std::string& place, const std::string& package, const std::string& name) {
        if (!art_.IsMade()) return;
        const ArtNames::State state = art_.Find(package, name);
        if (state == ArtNames::State::Missing)
            Error(place, Format("there is no {0}/{1}", package, name));
        else if (state == ArtNames::State::Placeholder)
            placeholders_[package].insert(name);
    }

    // Follows references that no mark can describe, because they depend on another cell.
    void FollowHidden() {
        const auto find = [this](std::string_view row, const auto& id, std::string_view column,
                                 const std::string& sheet, const auto& key) {
            if (const std::string text = Value(key).ToString(); text != "0")
                FindRow(Format("{0}, row {1}, {2}", row, id, column), {sheet}, text);
        };
        for (const auto& [id, drop] : sheets_.DropTemplates) {
            if (drop->DropList == nullptr || drop->DropList->id == nullptr) continue;
            const Rows::DropItem& list = *drop->DropList;
            for (int i = 0; i < list.id->Count(); ++i)
                find("Drop.xlsx/Drop", id, "DropList", (*list.type)[i] == 0 ? "Drop" : "Item", (*list.id)[i]);
        }
        for (const auto& [id, point] : sheets_.StoryLevelPointTemplate) {
            if (point->OpenCond == nullptr || point->OpenCond->Count() != 3) continue;
            find("Story.xlsx/StoryLevelPoint", id, "OpenCond", "StoryLevelPoint", (*point->OpenCond)[0]);
            find("Story.xlsx/StoryLevelPoint", id, "OpenCond", "Segment", (*point->OpenCond)[2]);
        }
        constexpr int ByRule = 3;
        for (const auto& [id, badge] : sheets_.RedPointTemplate)
            if (badge->Type != ByRule)
                FindMember(Format("RedPoint.xlsx/RedPoint, row {0}, Tag", id),
                           TypeOf<Quen::Common::UI::UITag>(), std::string(badge->Tag));
        for (const auto& [id, setting] : sheets_.Settings) {
            const std::string_view name = setting->FieldId;
            if (name == "defaulthair" || name == "defaultface" || name == "DefaultBoySkin" ||
                name == "DefaultGirlSkin")
                for (const std::string_view avatar : CUtils::Split(setting->Value2, ';'))
                    find("Common.xlsx/Common", id, "Value2", "Avatar", std::string(avatar));
            if (name == "defaultCardBg" || id == 5)
                find("Common.xlsx/Common", id, "Value1", "Item", setting->Value1);
        }
    }

    // ---- Promises

    // How this kind of promise is kept, as keepers.txt tells. Empty when nobody keeps it; the first row of
    // that kind is an error.
    std::string_view KeeperOf(const std::string& place, const std::string& kind) {
        const auto keeper = std::ranges::find(Keepers, kind, &Keeper::Kind);
        const bool isFirst = promised_.insert(kind).second;
        if (keeper != Keepers.end()) return keeper->How;
        if (isFirst) Error(place, Format("nobody keeps {0}", kind));
        return {};
    }

    void AskForKeepers() {
        for (const auto& [id, item] : sheets_.ItemTemplates) {
            const std::string place = Format("Item.xlsx/Item, row {0}", id);
            std::string_view how = KeeperOf(place, Format("item type {0}", item->Type));
            if (how == "each") how = KeeperOf(place, Format("item {0}", id));
            if (how == "old") old_.insert(std::to_string(id));
        }
        for (const auto& [id, skill] : sheets_.SkillTemplates)
            KeeperOf(Format("Skill.xlsx/Skill, row {0}", id), Format("skill {0}", skill->Type));
        for (const auto* const tasks : {&sheets_.TaskTemplate, &sheets_.ActivityTasks})
            for (const auto& [id, task] : *tasks)
                for (const std::int32_t condition : *task->Condition)
                    KeeperOf(Format("Task.xlsx, row {0}", id), Format("task condition {0}", condition));
        for (const auto& [id, flag] : sheets_.FlagTemplates)
            KeeperOf(Format("Flag.xlsx/Flag, row {0}", id), Format("flag {0}", flag->FlagKey));
        for (const auto& [id, card] : sheets_.MonthCardTemplate)
            for (const std::int32_t privilege : *card->SpItemTpye)
                KeeperOf(Format("Activity.xlsx/MonthCard, row {0}", id), Format("privilege {0}", privilege));
        for (const Row& row : rows_)
            for (const Reference& reference : ReferencesOf(row.Cells)) AskForGiver(row, reference);
        for (const auto& [id, drop] : sheets_.DropTemplates)
            if (drop->DropList != nullptr && drop->DropList->id != nullptr)
                for (int i = 0; i < drop->DropList->id->Count(); ++i)
                    if ((*drop->DropList->type)[i] != 0)
                        CheckGift(Format("Drop.xlsx/Drop, row {0}", id),
                                  std::to_string((*drop->DropList->id)[i]));
        for (const auto& [kind, how] : Keepers) {
            if (how == "lost")
                Error("keepers.txt", Format("the source that keeps {0} has lost its word", kind));
            if (!promised_.contains(kind)) Error("keepers.txt", Format("no row needs {0}", kind));
        }
    }

    // Columns that name goods give them, unless they are "shown".
    void AskForGiver(const Row& row, const Reference& reference) {
        const auto key = reference.Mark.As<const RowKeyAttribute>();
        const auto isOf = [&](std::string_view sheet) {
            return key && std::ranges::count(key->Sheets, Text(sheet)) > 0;
        };
        if (!isOf("Item") && !isOf("Drop") && !isOf("reward")) return;
        const std::size_t sheet = row.Place.find('/') + 1;
        const std::string column = Format("{0}.{1}", row.Place.substr(sheet, row.Place.find(',') - sheet),
                                          reference.Column.substr(0, reference.Column.find('.')));
        const std::string_view how = KeeperOf(row.Place, "reward " + column);
        if (how != "shown" && isOf("Item")) CheckGift(row.Place, reference.Name);
    }

    void CheckGift(const std::string& place, const std::string& item) {
        if (old_.contains(item)) Error(place, Format("gives item {0}, which only old bags hold", item));
    }

    // Players are told these chances, so those of drops that give one of several items must add up to 100 %.
    void AddUpChances() {
        constexpr int all = 10'000;
        for (const auto& [id, drop] : sheets_.DropTemplates) {
            if (drop->DropType != Kavra::Data::kDropsOneItem || drop->DropList == nullptr ||
                drop->DropList->power == nullptr)
                continue;
            const auto& chances = *drop->DropList->power;
            const std::int64_t sum = std::accumulate(chances.begin(), chances.end(), std::int64_t{0});
            if (sum != all)
                Error(Format("Drop.xlsx/Drop, row {0}, DropList", id),
                      Format("the chances add up to {0} in place of {1}", sum, all));
        }
    }

    // Loads the tables as the game does, with all the rules that only the game knows.
    void Start() {
        try {
            GameDataManager tables(nullptr, dataRoot_, true);
            for (const auto& [code, texts] :
                 LanguageManager::LoadLanguages(root_ + "/lang", "lang.properties")) {
                GameDataManager::SetLangManager(texts);
                tables.LoadClientTables();
            }
        } catch (const std::exception& error) {
            Error("The game does not start", error.what());
        }
        GameDataManager::SetLangManager(nullptr);
    }

    const std::string dataRoot_;
    const std::string root_;
    const ArtNames art_;
    std::map<std::string, Properties> texts_;   // by language
    std::set<std::string, std::less<>> named_;  // texts that are used
    GameSheets sheets_;
    std::vector<Row> rows_;
    std::map<std::string, std::set<std::string>> keys_;  // by sheet
    std::set<std::string> known_;
    std::set<std::string, std::less<>> promised_;                // kinds that rows need, as in keepers.txt
    std::set<std::string> old_;                                  // items that nothing may give any more
    std::map<std::string, std::set<std::string>> placeholders_;  // by package
    int errors_ = 0;
    int warnings_ = 0;
};

}  // namespace

bool CheckTree(const std::string& dataRoot) {
    ILuaAdapter::SetDefaultAdapter(MakeRef<LumoraLuaAdapter>());
    TemplateLoader::SetInstance(MakeRef<LuaTemplateLoader>(*ILuaAdapter::DefaultAdapter()));
    return Check(dataRoot).Run();
}

}  // namespace Tools::Tables
