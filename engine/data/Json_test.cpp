#include "engine/data/Json.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/data/JsonValue.h"

using namespace engine;

TEST(Json, OpensAnswers) {
    JSONNode node;
    EXPECT_EQ(JSON::Parse(R"({"other":1,"changeUUID":{"retCode":"-16","uuid":"abc"}})", "changeUUID", node), -16);
    EXPECT_EQ(node["uuid"].ToString(), "abc");
    EXPECT_EQ(JSON::Parse(R"({"x":{"retCode":1}})", "changeUUID", node), 0);
    EXPECT_EQ(node.kind(), JSONNode::Kind::Placeholder);
}

TEST(Json, TellsMissingNullAndAbsentApart) {
    JSONNode top = JSONNode::Parse(R"({"b":{"k":[1,"2",2.5,-0.5]},"a":null,"t":"x","n":1e3,"yes":"TRUE"})");
    EXPECT_EQ(top.Key(0), "b");
    EXPECT_EQ(top[1].AsText(), "");
    EXPECT_EQ(top["a"].Value(), "null");
    EXPECT_EQ(top["gone"]["further"][3].AsInt(), 0);
    EXPECT_EQ(top["a"].ToString() + top["gone"].ToString(), "") << "players never read \"null\"";
    EXPECT_FALSE(bool(top["t"]["key"]));
    EXPECT_THROW(top["t"]["key"]["more"], Failure);
    EXPECT_THROW(top[9].Value(), Failure);
    EXPECT_TRUE(top.HasKey("b") && !top.HasKey("a") && !top.HasKey("gone") && !top["gone"].HasKey("a"));
    EXPECT_THROW(top["t"]["key"].HasKey("more"), Failure);
    JSONNode list = top["b"]["k"];
    EXPECT_EQ(list[1].AsInt() + list[2].AsInt() + list[9].AsInt(), 4);
    EXPECT_EQ(list[2].AsLong(), 2);
    EXPECT_EQ(top["n"].Value(), "1e3");
    EXPECT_TRUE(top["yes"].AsBool());
}

TEST(Json, WritesItselfCompactly) {
    JSONNode node = JSONNode::Parse(" { \"a\" : \"b\" , \"c\" : 1.50, \"q\":\"x\\\"y\\u00e9\\n\" }\n");
    EXPECT_EQ(node.ToString_NoReplce(), "{\"a\":\"b\",\"c\":1.50,\"q\":\"x\\\"yé\\n\"}");
    EXPECT_EQ(node.ToString(), "{a:b,c:1.50,q:x\\yé\\n}");
}

TEST(Json, RefusesWhatIsNone) {
    for (const char* text : {"", "<b>Warning</b>", "\"text\"", "12", "{\"a\":1}}", "{\"a\":\"b}", "{\"a\":}", "[1,2",
                             "{a:1}", "[1 2]", "[nan]"})
        EXPECT_THROW(JSONNode::Parse(text), Failure) << text;
    EXPECT_THROW(JSONNode::Parse(std::string(100000, '[')), Failure);
    EXPECT_THROW(JSONNode::Parse(R"([1e30])")[0].AsLong(), Failure);
}

TEST(Json, SaysWhereItCannotBeRead) {
    try {
        JSONNode::Parse("{\n\"a\": [1, 2]\n\"b\": 3}");
        FAIL();
    } catch (const Failure& failure) {
        EXPECT_STREQ(failure.what(), "JSON Parse: \",\" or \"}\" is missing in line 2 at character 12");
    }
}

TEST(Json, SaysWhatIsNotThere) {
    JSONNode top = JSONNode::Parse(R"({"name":"Maya","level":3})");
    std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { top["name"]["first"].AsText(); }, "\"first\" was read, but is not there"},
        {[&] { top["level"]["of"]["bag"]; }, "\"of\" was asked for \"bag\", but is not there"},
        {[&] { top[2].Count(); }, "place 2 was counted, but is not there"},
        {[] { JSONNode().AsInt(); }, "a node was read, but is not there"}};
    for (auto& [deed, said] : cases) {
        try {
            deed();
            ADD_FAILURE() << said;
        } catch (const Failure& failure) {
            EXPECT_STREQ(failure.what(), said);
        }
    }
}

TEST(Json, SurvivesDamage) {
    std::string whole = R"({"a":[1,-2.5e3,"x\u00e9\ud83d\ude00\n",null,true],"b":{"c":"d","e":[[],{}]}})";
    std::mt19937 random(1);
    for (int i = 0; i < 20000; i++) {
        std::string text = whole.substr(0, i % 3 ? whole.size() : random() % whole.size());
        for (int flips = i % 3; flips-- > 0;) text[random() % text.size()] ^= char(1 << random() % 8);
        try {
            std::string again = JSONNode::Parse(text).ToString_NoReplce();
            EXPECT_EQ(JSONNode::Parse(again).ToString_NoReplce(), again);
        } catch (const Failure&) {
        }
    }
}

enum class Mood { Calm, Wild = 5 };
struct Bag {
    std::string owner;
    int count = 0;
};
struct Options {
    float Volume = 0.5f;
    bool Muted = false;
    Mood mood = Mood::Calm;
    List<int> slots{1};
    List<Bag> bags;
    std::array<double, 2> pair{};
};
RECORD(Bag, owner, count)
RECORD(Options, Volume, Muted, mood, slots, bags, pair)

TEST(Records, GoToJsonAndBackByFieldName) {
    Options options;
    options.Volume = 0.1f;
    options.mood = Mood::Wild;
    options.bags = {{"Jo \"J\"", 3}};
    std::string json = ToJson(options);
    EXPECT_EQ(
        json,
        R"({"Volume":0.1,"Muted":false,"mood":5,"slots":[1],"bags":[{"owner":"Jo \"J\"","count":3}],"pair":[0,0]})");
    Options read;
    EXPECT_TRUE(
        FromJson(read, R"({"Muted":true,"mood":5,"slots":[4,5],"bags":[{"count":"7"}],"pair":[1,2,3],"unknown":{}})"));
    EXPECT_EQ(read.Volume, 0.5f);
    EXPECT_TRUE(read.Muted && read.mood == Mood::Wild && read.slots == List<int>({4, 5}) && read.bags[0].count == 7 &&
                read.pair[1] == 2);
    EXPECT_FALSE(FromJson(read, "[broken"));
    EXPECT_EQ(EnumName(Mood::Wild), "Wild");
}

TEST(Json, IsMadeInTheOrderNamed) {
    JsonValue event;
    event["name"] = "Jo \"J\"";
    event["z"] = 1;
    event["a"]["deep"].Add(true);
    event["a"]["deep"].Add(0.5f);
    event["name"] = std::string("Al");
    event["bags"] = JsonValue::Record(List<Bag>{{"Bo", 2}});
    event["none"];
    event["empty"] = JsonValue::Object();
    EXPECT_EQ(
        event.Text(),
        R"({"name":"Al","z":1,"a":{"deep":[true,0.5]},"bags":[{"owner":"Bo","count":2}],"none":null,"empty":{}})");
    List<Bag> bags;
    EXPECT_TRUE(FromJson(bags, JSONNode::Parse(event.Text())["bags"].ToString_NoReplce()));
    EXPECT_EQ(bags[0].owner, "Bo");
    EXPECT_FALSE(FromJson(bags, "{}"));

    JsonValue many;
    JsonValue& first = many["first"];
    for (const char* next : {"b", "c", "d"}) many[next] = 0;
    first = "still here";
    EXPECT_EQ(many.Text(), R"({"first":"still here","b":0,"c":0,"d":0})");
}
