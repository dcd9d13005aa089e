// The character selection: names, looks, companions beside the characters, and zooming.
#include <gtest/gtest.h>

#include <set>

#include "engine/core/Loop.h"
#include "engine/skeleton/Figures.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Input.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/flow/select/Character_OkButton.h"
#include "game/flow/select/CustomizingScreen.h"
#include "game/flow/select/PetHandler.h"
#include "game/flow/select/SelectButtons.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

TEST(Select, NamesAreCheckedBeforeTheServerIsAsked) {
    GameInformation::WordFilter = {"troll"};
    constexpr const char *length = "You can create from more than 4 characters to less than 9 characters.",
                         *special = "Special characters are not allowed.",
                         *five = "Minimum acceptable number of letters is 5.";
    struct {
        const char *name, *language, *told;
    } cases[] = {{"Rose", "Thai", ""},
                 {"Marigolds", "English", ""},
                 {"랜턴우드숲", "Korean", ""},
                 {"Trolls", "English", ""},  // the word filter tells capital from small letters
                 {"mytroll", "English", "This ID can not be created."},
                 {"Ros", "Thai", length},
                 {"MarigoldsX", "Thai", length},
                 {"Rose", "English", five},
                 {"Ro se", "Thai", special},
                 {"My_rose", "Thai", special},
                 {"MySystem", "Thai", special},
                 {"Ros\u00e9e", "Thai", special},
                 {"Ros\u00e9", "English", five}};
    std::string before = std::exchange(Localization::currentLanguage, "");
    for (auto& [name, language, told] : cases) {
        Localization::currentLanguage = language;
        EXPECT_EQ(Character_OkButton::WhyNameRefused(name), told) << name << ", " << language;
    }
    Localization::currentLanguage = "English";
    auto& build = const_cast<BuildData&>(BuildData::Instance());  // to change the country that the game is built for
    auto market = std::exchange(build.locate, BuildData::LocateType::Vietnam2);
    EXPECT_EQ(Character_OkButton::WhyNameRefused("Rose"), "")
        << "its words ask for four letters, on an English phone, too";
    build.locate = market;
    Localization::currentLanguage = before;
    GameInformation::WordFilter.clear();
}

TEST(Select, EachHairAndFaceToChooseLooksDifferent) {
    for (int gender : {0, 1}) {
        std::set<std::string> hairs, faces;
        for (int number : {0, 1, 2}) {
            Outfit outfit{.gender = gender, .hair = number, .face = number};
            hairs.insert(Figures::Dress("hair", outfit.Hair())->name);
            faces.insert(Figures::Dress("face", outfit.Face())->name);
        }
        EXPECT_EQ(hairs.size(), 3u);
        EXPECT_EQ(faces.size(), 3u);
    }
}

struct Decorations : testing::Test {
    Ref<Node> node = Node::Create("figure");
    Ref<SkeletonAnimation> figure = node->Add<SkeletonAnimation>();
    void TearDown() override { Loop::Reset(); }
    List<std::string> Seen(float seconds) {  // motions in their order
        Loop::Step(.02);
        List<std::string> seen{figure->AnimationName()};
        for (float t = 0; t < seconds; t += .02f) {
            Loop::Step(.02);
            if (seen.back() != figure->AnimationName()) seen.Add(figure->AnimationName());
        }
        return seen;
    }
};

TEST_F(Decorations, CompanionsComeIdleAndLeave) {
    figure->skeleton = "companionFox";
    figure->Initialize();
    auto pet = node->Add<PetHandler>();
    pet->pet = figure;
    pet->first = "Entrance";
    auto seen = Seen(12);
    ASSERT_GE(seen.Count(), 5);
    for (int i = 0; i < seen.Count(); i++) {
        std::string wanted = i % 3 == 0 ? "Entrance" : i % 3 == 1 ? "Idle" : "Exit";
        EXPECT_TRUE(seen[i].starts_with(wanted)) << i << ": " << seen[i];
    }
    pet->StopAllTasks();
    pet->StartTask(pet->CompleMermaidAnim(figure, "Attack"));
    seen = Seen(1);
    EXPECT_EQ(seen.back(), "Idle2");
}

TEST_F(Decorations, ACompanionStaysInSightOnceItHasCome) {
    figure->skeleton = "companionFox";
    figure->Initialize();
    auto pet = node->Add<Character_PetEvent>();
    pet->pet = figure;
    pet->first = "Entrance";
    float smallest = 1e9f, largest = 0;
    for (float t = 0; t < 8; t += .02f) {
        Loop::Step(.02);
        if (!figure->AnimationName().starts_with("Idle")) continue;
        Box seen = figure->State()->PictureEdges("shadow");
        smallest = std::min(smallest, seen.top - seen.bottom);
        largest = std::max(largest, seen.top - seen.bottom);
    }
    EXPECT_GT(smallest, largest * .8f);
}

TEST_F(Decorations, ThePlantOpensByItselfAndAtAPress) {
    figure->skeleton = "DeletePlant";
    figure->Initialize();
    auto plant = node->Add<DeleteIconClick>();
    plant->DeleteIconSkelAnimation = figure;
    auto after = [&](double seconds) {
        for (double t = 0; t < seconds; t += .1) Loop::Step(.1);
        return plant->plantState;
    };
    EXPECT_EQ(after(4.8), "Close mouth");
    EXPECT_EQ(after(.5), "open Mouth");
    EXPECT_EQ(after(5), "Close mouth");
    GameInformation::MaleName = "";
    GameInformation::CharacterPlayer = 0;
    plant->OnDeleteButtonClick();  // there is no character to delete
    EXPECT_EQ(plant->plantState, "Close mouth");
    GameInformation::MaleName = "Hazelnut";
    plant->timeToIdle = 2;
    plant->OnDeleteButtonClick();
    EXPECT_EQ(after(1.8), "open Mouth");
    EXPECT_EQ(after(.5), "Close mouth");
    GameInformation::MaleName = "";
}

struct Selecting : Playing {
    static void Fingers(float apart, TouchEvent::Phase phase) {
        constexpr Vec2 middle{640, 360};
        Input::ProcessEvents({.touches = {{1, phase, middle - Vec2{apart, 0}}, {2, phase, middle + Vec2{apart, 0}}}});
        Loop::Run(1);
    }
    static void Part(float from, float to) {
        Fingers(from, TouchEvent::Phase::Begin);
        Fingers(to, TouchEvent::Phase::Move);
        Fingers(to, TouchEvent::Phase::End);
    }
};

TEST_F(Selecting, TheEventServerIsToldTheLevelBeforeTheCharacterIsLoaded) {
    std::vector<std::string> told;
    const ScopedValue listening(EventClient::trace, [&](const std::string& line) {
        if (line.starts_with("> ") && line.find("\"USER_CONNECT\"") != line.npos) told.push_back(line);
    });
    PlayAs("traveller");
    ASSERT_FALSE(told.empty());
    for (auto& line : told) EXPECT_NE(line.find(R"("level":"45")"), line.npos) << line;
}

TEST_F(Selecting, TwoFingersBringANewCharactersHairNear) {
    Hands::SignInAsGuest();
    Hands::WaitFor("hair and face",
                   [] { return CustomizingScreen::Get() && CustomizingScreen::Get()->node->Active(); });
    Ref<Node> figures = Node::FindActive("Swordsman");
    Part(60, 200);
    EXPECT_GT(figures->LocalScale().x, 2);
    EXPECT_FALSE(Node::FindActive("CharacterSelect/Right")) << "only this one is looked at";
    Part(200, 60);
    EXPECT_EQ(figures->LocalScale().x, 1);
}
