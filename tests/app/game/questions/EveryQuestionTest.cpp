#include <fstream>
#include <regex>
#include <sstream>

#include "app/battle/session/MatchManager.h"
#include "app/game/Farewell.h"
#include "app/game/PlayMoney.h"
#include "app/screens/hud/Homecoming.h"
#include "framework/uikit/text/TextInput.h"
#include "gate/households/Household.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "tests/app/game/Evening.h"
#include "tests/app/game/RawMarkup.h"

namespace Quen {
namespace {

using Names = std::vector<std::string>;

// A function that asks the player, and the taps from the hub that lead to its question.
struct Question {
    std::string From;
    Names Taps;
    const char* Yes = "CommonConfirmWnd/bg/rightButton";
    // What begins in the hub before the taps.
    void (*Begin)() = nullptr;
};

const Question kQuestions[] = {
    {"Farewell::AskBeforeClosing", {"btn_setting", "btn_exit"}},
    {"FriendWnd::EndFriendship", {"btn_social", "Friends/friendList/0/delBtn"}},
    {"GachaWnd::CanPay", {"btn_lucky", "oneBtn"}},
    {.From = "Gameoperate::AskToSkipLesson", .Taps = {"skipLessonBtn"}, .Begin = Homecoming::BeginFirstSteps},
    {"MembersPage::Quit", {"btn_club", "leftTab/sortList/2", "btn_quit"}},
    {"OutfitsPage::TakeDown", {"character_info", "leftTab/sortList/1", "avater_list/0"}},
    {"PlayMoney::AnswerPublisher", {"btn_vip", "ConsumePage/list/0"}},
    {"PrixGameWnd::Enter",
     {"btn_prixGame", "ModeList/0", "SelectModePage/ModeList/0", "ClassicGamePage/goBtn"}},
    {"ShopWnd::Buy", {"btn_store", "show_item_list/0", "btn_buy"}, "ShopBuyConfirmWnd/btn_ok"},
    {"SkillsPage::Learn", {"character_info", "leftTab/sortList/2", "skill4/item1", "unLockBtn"}},
    {"SkillsPage::TakeAlong", {"character_info", "leftTab/sortList/2", "skill4/item2", "takeOnBtn"}},
    {"SparesPage::TakeApart", {"btn_wardrobe", "btn_decompose", "avatar_list/0/n14", "btn_ok"}},
    {"TagEditor::Change",
     {"character_info", "btn_edit", "tabList/tags", "tagList/1", "ChangeTagComp/bg/rightButton"}},
    {"TextEditor::Change", {"character_info", "btn_edit", "tabList/name", "changeNameComp/bg/rightButton"}},
};

// Other questions of the same functions.
const Question kOtherWords[] = {
    {"PrixGameWnd::Enter",
     {"btn_prixGame", "ModeList/1", "SelectModePage/ModeList/0", "PrixInKindGamePage/goBtn"}},
    {"TextEditor::Change", {"character_info", "btn_edit", "tabList/sign", "changeNameComp/bg/rightButton"}},
};

// ---- None is missing

// "GachaWnd::CanPay" for each place in the sources at which a window asks.
Names WhoAsks() {
    const std::regex begins(R"(^(    )?(static )?[\w:<>]+ (\w+::)*(\w+)\(.*[{,]$)"),
        asks(R"(co_await [^{]*\bAsk\(|OpenUI\(UITag::CommonConfirm\b)"), comment("^ *//");
    Names all;
    for (const auto& file : std::filesystem::recursive_directory_iterator("app")) {
        const auto extension = file.path().extension();
        if (extension != ".cpp" && extension != ".h") continue;
        std::stringstream text;
        text << std::ifstream(file.path()).rdbuf();
        // Most files say nothing of the kind, and patterns take their time.
        if (text.str().find("Ask(") == std::string::npos &&
            text.str().find("CommonConfirm") == std::string::npos)
            continue;
        std::string function;
        for (std::string line; std::getline(text, line);) {
            std::smatch found;
            if (std::regex_search(line, found, begins)) function = found[4];
            // Callers of ScreenPart::Ask count, and not that function itself.
            if (function != "Ask" && std::regex_search(line, asks) && !std::regex_search(line, comment))
                all.push_back(file.path().stem().string() + "::" + function);
        }
    }
    std::ranges::sort(all);
    return all;
}

TEST(QuestionsTest, AllThatTheSourcesAskAreTriedHere) {
    Names tried;
    for (const Question& question : kQuestions) tried.push_back(question.From);
    std::ranges::sort(tried);
    EXPECT_EQ(WhoAsks(), tried) << "kQuestions says how one gets to each question";
}

// ---- They come again

class EveryQuestionTest : public Evening, public testing::WithParamInterface<const char*> {
protected:
    EveryQuestionTest()
        : Evening({.java = std::make_shared<Publisher::SdkStandIn>(AnswerPublisher)}, false, {}, GetParam()) {
        home.GiveRole("Ann");
        home.Server().WithPlayers([](Gate::Server::Players& players) { Prepare(*players.All().front()); });
        AskBeforeClosing([] { return 2; });
        TapLogin("Ann");
        Until([&] { return CanTap("btn_battle") || TryTap("closeDialogBtn") || TryTap("btn_close"); });
    }

    // Ann may go everywhere, and lacks what players can buy on the way.
    static void Prepare(Gate::Server::Player& ann) {
        using namespace Gate::Server;
        using Kavra::Data::GameDataManager;
        constexpr std::int32_t kTickets = 4, kHair = 100004, kPull = 14, kHit = 15, kLocked = 0, kAtHome = 2;
        Furnish(ann, Household::Usual);
        ann.Role->exp = 10'000'000;
        Bags::Give(ann, Goods(kHair, 9), Bags::ItemSourceEnum::GetAndNoShow);
        EXPECT_TRUE(Bags::Take(ann, Goods(kTickets, Bags::Count(ann, kTickets)), Bags::ItemSourceEnum::GM));
        Flags::Set(ann, GameDataManager::GetSkillFlagKey(kPull), kLocked);
        Flags::Set(ann, GameDataManager::GetSkillFlagKey(kHit), kAtHome);
    }

    // Taps through to the button that asks.
    void GoTo(const Question& question) {
        UIManager::Instance().CloseAll(true);
        const bool isAway = MatchManager::Instance().IsOn();
        if (isAway && !question.Begin) GameGlobal::Fire(Kavra::Client::EventConstants::OnLocalGameOver);
        if (!isAway && question.Begin) question.Begin();
        for (std::size_t i = 0; i + 1 < question.Taps.size(); ++i) Tap(question.Taps[i]);
        Until([&] { return CanTap(question.Taps.back()); });
        FillIn(Kui::Root::Current());
    }
    // Some buttons want to know a name first.
    static void FillIn(const Kui::Component& in) {
        for (const Kui::Ref<Kui::Node>& child : in.Children()) {
            if (const auto component = child.As<Kui::Component>()) FillIn(*component);
            if (const auto input = child.As<Kui::TextInput>(); input && input->Text().empty())
                input->SetText("Zoe");
        }
    }

    void ExpectQuestion(const Question& question, const char* behind) {
        Tap(question.Taps.back());
        try {
            Until([&] { return CanTap(question.Yes); });
        } catch (const Varnis::TimeoutException&) {
            FAIL() << question.From << " does not ask behind " << behind;
        }
        Names raw;
        AddRawMarkup(Kui::Root::Current(), raw);
        EXPECT_EQ(raw, Names());
    }

    void PressEscape() {
        player->Strike(Window::Key::Escape);
        Frame();
    }
};

TEST_P(EveryQuestionTest, ComesAgainWhenItWasClosed) {
    std::vector<Question> questions(std::begin(kQuestions), std::end(kQuestions));
    questions.insert(questions.end(), std::begin(kOtherWords), std::end(kOtherWords));
    for (const Question& question : questions) {
        SCOPED_TRACE(question.From);
        GoTo(question);
        ExpectQuestion(question, "its way");
        Tap("closeDialogBtn");
        ExpectQuestion(question, "the X");
        PressEscape();
        ExpectQuestion(question, "Escape");
        // Closes all windows, as a match does that begins.
        GoTo(question);
        ExpectQuestion(question, "the end of all windows");
        if (HasFatalFailure()) return;
    }
}

INSTANTIATE_TEST_SUITE_P(Languages, EveryQuestionTest, testing::Values("en", "zh_cn"),
                         [](const auto& info) { return std::string(info.param); });

}  // namespace
}  // namespace Quen
