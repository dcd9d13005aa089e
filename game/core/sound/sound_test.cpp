#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/data/Settings.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"

struct Sound : testing::Test {
    Ref<MemoryPool_Sound> pool;
    void SetUp() override {
        SoundManager::UpdateVolume();
        pool = MemoryPool_Sound::Instance();
    }
    void TearDown() override {
        PartyLink::partyState = PartyState::NONE;
        Loop::Reset();
    }
    int Playing() const {
        int count = 0;
        for (auto& state : Node::FindComponents<SoundState>()) count += state->m_audioSource->IsPlaying();
        return count;
    }
};

TEST_F(Sound, SourcesAreLentAndComeBack) {
    Ref<Node> first = pool->NewItem("ButtonTap", true, false, 2);  // it has a delay, but its source is in use already
    for (int i = 1; i < 15; i++) EXPECT_TRUE(pool->NewItem("SlashMiss"));
    EXPECT_FALSE(pool->NewItem("SlashMiss"));
    Loop::Run(60);
    EXPECT_EQ(Playing(), 1);
    EXPECT_TRUE(first->IsActiveIgnoringParents());
    Loop::Run(100);
    EXPECT_FALSE(first->IsActiveIgnoringParents());

    pool->NewItem("ButtonTap");
    pool->NewItem("ButtonTap");
    pool->StopItem("Button");
    EXPECT_EQ(Playing(), 2);
    pool->StopItem("ButtonTap");
    EXPECT_EQ(Playing(), 1);
    EXPECT_TRUE(pool->FindItem("Tap"));
    SoundManager::StopBGM();
    EXPECT_EQ(Playing(), 0);
}

TEST_F(Sound, VolumesReachWhatPlaysAndAreKept) {
    SoundManager::PlayBGM("BGM2Lobby");
    SoundManager::PlaySFX("SlashMiss");
    SoundManager::SetSFXVolume(-.2f);
    SoundManager::SetBGMVolume(1.5f);
    EXPECT_EQ(pool->FindItem("Lobby")->volume, 1);
    EXPECT_EQ(pool->FindItem("Slash")->volume, 0);
    SoundManager::PlaySFXDontDestroy("ButtonTap");
    EXPECT_EQ(pool->FindItem("Tap")->volume, 0);
    GameInformation::SoundEffects = .5f;
    SoundManager::UpdateVolume();
    EXPECT_EQ(GameInformation::SoundEffects, 0);
    Settings::Delete("GameInformation.SoundEffects");
    SoundManager::UpdateVolume();
    EXPECT_EQ(SoundManager::SFXVolume(), 1);
}

TEST_F(Sound, MusicFollowsMusic) {
    for (const char* music : {"BGM2Lobby", "BGM1DailyDungeonLobby", "BGM2Lobby"}) SoundManager::PlayBGM(music);
    SoundManager::PlaySFX("SlashMiss");
    SoundManager::PlayBGM("BGMGuildLobby");
    EXPECT_TRUE(SoundManager::IsPlaying("BGMGuildLobby") && SoundManager::IsPlaying("SlashMiss"));
    EXPECT_EQ(Playing(), 2);
}

TEST_F(Sound, APartysStageKeepsToSixEffects) {
    Scenes::Load("Forest");
    Loop::Run(1);
    PartyLink::partyState = PartyState::MASTER;
    SoundManager::PlayBGM("BGM2ForestMap");
    for (int i = 0; i < 8; i++) pool->NewItem("SlashHitEffect");
    EXPECT_EQ(Playing(), 7);
    pool->StopItem("SlashHitEffect");
    pool->NewItem("SlashMiss");
    EXPECT_EQ(Playing(), 7);
    SoundManager::StopBGM();
    for (int i = 0; i < 8; i++) pool->NewItem("SlashHitEffect");
    EXPECT_EQ(Playing(), 6);
}

TEST_F(Sound, MusicBeginsOnceOthersFallSilent) {
    Scenes::Load("Forest");
    Loop::Run(1);
    PartyLink::partyState = PartyState::MEMBER;
    auto comesAmongMany = [&] {
        for (int i = 0; i < 6; i++) pool->NewItem("SlashHitEffect");
        SoundManager::PlayBGM("BGM2ForestMap");
        EXPECT_FALSE(SoundManager::IsPlaying("BGM2ForestMap"));
    };
    comesAmongMany();
    Loop::Run(60);
    EXPECT_TRUE(SoundManager::IsPlaying("BGM2ForestMap"));
    SoundManager::StopBGM();
    comesAmongMany();
    SoundManager::StopBGM();
    Loop::Run(60);
    EXPECT_EQ(Playing(), 0);
}

TEST_F(Sound, ASectionRepeatsUntilItsSourceIsGivenBack) {
    Ref<Node> object = pool->NewItemSectionRepeat("BGM3ArenaBattle", true, 1, 1.5f);
    auto source = object->Get<AudioSource>();
    Loop::Run(200);
    EXPECT_GE(source->position, 1);
    EXPECT_LE(source->position, 1.6f);
    pool->StopItem("BGM3ArenaBattle");
    pool->NewItem("ButtonTap", true, false, 5);
    Loop::Run(120);
    EXPECT_EQ(source->position, 0);  // another sound waits on this source now, and Repeat no longer moves it
    EXPECT_TRUE(source->IsPlaying());
}

TEST(SoundBundles, FollowTheNameAndTheMap) {
    struct {
        const char* name;
        int stage;
        const char* bundle;
    } cases[] = {{"BGM2Lobby", 0, "audiobgm2bundle"},
                 {"BGM1ChaosLobby", 0, "audiobgm1bundle"},
                 {"Boss_ClearBGM", 0, "audiobgmbundle"},
                 {"Bgm_spirit", 0, "audiosfxbundle"},
                 {"Forest_Ambience", 0, "mine"},
                 {"BossRaidBGM1", 0, "bossraid"},
                 {"NewMonsterMothHit", 0, "stagemonsterbundle"},
                 {"StageBossHit", 134, "stagebossbundle"},
                 {"StageBossHit", 135, "stageboss2bundle"},
                 {"StageBossHit", 180, "stageboss3bundle"},
                 {"StageBossHit", 1754, "stageboss37bundle"},
                 {"StageBossHit", 1755, "stagebossbundle"}};
    for (auto& one : cases) {
        GameInformation::StageAvailable = one.stage;
        EXPECT_EQ(MemoryPool_Sound::BundlesOf(one.name)[0], one.bundle) << one.name << " " << one.stage;
    }
    GameInformation::StageAvailable = 0;
}

TEST(GeneratedSounds, SuitTheirNames) {
    auto heard = [](std::string_view name) {
        auto clip = Sounds::Find(name);
        std::vector<std::int16_t> samples(std::size_t(clip->frames) * 2);  // twice, as in a loop
        clip->read(0, std::span(samples).first(samples.size() / 2));
        clip->read(0, std::span(samples).last(samples.size() / 2));
        return samples;
    };
    for (const char* music : {"BGM2Lobby", "Cave_Ambience", "Arena 1 - mmo", "DailyDungeonClear", "ClearRewardEnd"}) {
        auto samples = heard(music);
        EXPECT_GT(Sounds::Find(music)->Length(), 10) << music;
        constexpr int click = 400;
        EXPECT_LT(std::abs(samples[samples.size() / 2] - samples[samples.size() / 2 - 1]), click) << music;
    }
    EXPECT_NE(heard("SlashHitEffect"), heard("SlashMiss"));
    EXPECT_NE(heard("UnequipPotion"), heard("EquipPotion"));
    EXPECT_EQ(heard("Winter WolfAttack1").size(), heard("HearthFoxAttack1").size());  // not the fanfare of a win
}
