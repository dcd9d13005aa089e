// Checks that all texts exist in the five languages and fit into their boxes.
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Layout.h"
#include "game/Start.h"
#include "game/core/older/PanelTexts.h"
#include "game/core/text/Dates.h"
#include "game/core/text/FixedTexts.h"
#include "game/core/text/Localization.h"

TEST(Texts, NoKeyIsShownToThePlayer) {
    EXPECT_EQ(std::system(("python3 '" + Files::ContentFolder() + "/../tools/texts'").c_str()), 0)
        << "add them to LanguageTranslation_eng.txt";
}

TEST(Texts, TellTheSameNumbersAndNamesInEveryLanguage) {
    std::map<std::string, std::map<std::string, std::set<char>>> places;  // by key, then language
    auto placesIn = [](const std::string& text) {
        std::set<char> found;
        for (std::size_t at = 0; (at = text.find('{', at)) != text.npos; at++) found.insert(text[at + 1]);
        return found;
    };
    for (std::string language : {"_eng", "", "_th", "_vt", "_cn"}) {
        std::string file = Files::ContentFolder() + "/bundles/jsonbundle/LanguageTranslation" + language + ".txt";
        for (auto& [key, text] : ReadDictionary(Files::Read(file).value_or("")))
            places[key].emplace(language, placesIn(text));
    }
    EXPECT_GT(places.size(), 3000u);
    places.erase("win_place");  // the Korean text has no place for the number: it only says what follows it
    for (auto& [key, languages] : places) {
        languages.emplace("_eng", placesIn(key));  // English shows the key itself, unless the file has a line for it
        for (auto& [language, own] : languages) EXPECT_EQ(own, languages["_eng"]) << key << " " << language;
    }
}

static bool HasRoom(const Text& text) {
    auto fitter = text.node->Get<Fitter>();
    if (fitter && fitter->horizontal) return true;  // its box is as wide as its words
    Vec2 box = text.node->Size();
    TextStyle style{text.font, text.maxSize > 0 ? text.minSize : text.size, text.bold, text.rich, text.wrap};
    float slack = style.size * .3f;  // a line is a little higher than its characters
    Vec2 size = TextLayout::PreferredSize(text.text, style, text.wrap ? box.x : 0);
    if (size.x > box.x + 1 || size.y > box.y + slack) return false;
    auto isTooLong = [&](const std::string& word) { return TextLayout::PreferredSize(word, style).x > box.x + 1; };
    auto words = Split(text.text, ' ');
    bool hasBlanks = words.Count() > 1;  // languages without blanks break a line anywhere
    return !hasBlanks || std::none_of(words.begin(), words.end(), isTooLong);
}

TEST(Texts, FitTheirBoxesInEveryLanguage) {
    GameStart::Prepare();
    Ref<Node> screen = Node::Create("Screen");
    screen->SetActive(false);  // so that no component starts
    screen->SetRect({.sizeDelta = {1280, 720}});
    for (const char* kind : {"panel", "scene"})
        for (auto& name : Templates::Names(kind)) Templates::Find(name)->Copy(screen);
    for (auto& group : screen->GetAllInChildren<LayoutGroup>(true)) group->Rebuild();
    Ref<Text> popup = screen->FindInTree("DynamicErrorPanel(Clone)")->FindInTree("messageLabel")->Get<Text>();
    auto help = popup->node->Add<LocalizationGameHelp>();
    auto texts = screen->GetAllInChildren<Text>(true);
    EXPECT_GT(texts.Count(), 20);
    for (const char* language : {"", "_th", "_vt", "_cn", "_eng"}) {
        std::string file =
            Files::ContentFolder() + "/bundles/jsonbundle/LanguageTranslation" + std::string(language) + ".txt";
        auto dictionary = ReadDictionary(Files::Read(file).value_or(""));
        Localization::SetDictionary(dictionary);
        for (int type = 0; type < 5; type++) {
            help->mType = LocalizationGameHelp::LocalGameHelpType(type);
            help->Localize();
            EXPECT_EQ(popup->text.find("LocalGameHelpType"), std::string::npos) << popup->text << " " << language;
        }
        for (auto& [key, message] : dictionary)
            if (message.size() > 30) {
                popup->text = message;
                EXPECT_TRUE(HasRoom(*popup.Get())) << "the popup has no room for \"" << message << "\"";
            }
        popup->text.clear();
        for (auto& text : texts) {
            std::string key = text->text;
            text->text = Localization::Localize(key);
            EXPECT_TRUE(text->text.empty() || HasRoom(*text.Get()))
                << "\"" << text->text << "\" of " << text->node->Parent()->name << "/" << text->node->name << " in "
                << text->node->Size().x << " by " << text->node->Size().y;
            text->text = key;
        }
    }
    Localization::SetDictionary({});
    Templates::Clear();
    Loop::Reset();
}

TEST(Texts, ADayIsSaidAsEachLanguageDoes) {
    for (auto [language, words] : {std::pair("_eng", "24 December"), {"", "12월 24일"}, {"_cn", "12月24日"}}) {
        std::string file = Files::ContentFolder() + "/bundles/jsonbundle/LanguageTranslation" + language + ".txt";
        Localization::SetDictionary(ReadDictionary(Files::Read(file).value_or("")));
        EXPECT_EQ(DateText(DateTime::Of(2026, 12, 24)), words);
    }
    Localization::SetDictionary({});
}

TEST(Texts, ThoseThatAScreenCarriesAreTranslatedOnce) {
    Ref<Node> screen = Node::Create("Screen");
    auto add = [&](const char* text) {
        Ref<Node> widget = Node::Create("Label", screen);
        widget->SetRect({.sizeDelta = {60, 20}});
        auto label = widget->Add<Text>();
        label->text = text;
        return label;
    };
    List<Ref<Text>> labels{add("Sword"), add(""), add("Shield")};
    Localization::SetDictionary({{"Sword", "Klinge"}, {"Klinge", "twice"}});
    auto translation = screen->Add<TranslationString>();
    translation->m_textArray = labels;
    auto fit = labels[2]->node->Add<CustomFontBestFit>();
    fit->bestFit = true;
    FontChanger::ChangeFont(labels, "Font/Other");
    Loop::Run(2);
    EXPECT_EQ(labels[0]->text, "Klinge");
    EXPECT_EQ(labels[2]->text, "Shield");
    EXPECT_EQ(translation->m_changeCount, 2);
    EXPECT_EQ(labels[2]->maxSize, 18);
    EXPECT_EQ(labels[0]->font, "Font/Other");
    Localization::SetDictionary({});
    Loop::Reset();
}
