// The names of the game's sounds. A digit in the name of a piece of music is the number of its bundle.
#pragma once
#include <string_view>

namespace AudioNames {

// --- Music
inline constexpr std::string_view BGM_START_CHARACTER_SCREEN = "BGMStartCharacterScreen";
inline constexpr std::string_view BGM_DROP_RESULT = "BGMDropResult";
inline constexpr std::string_view BGM_GUILD_LOBBY = "BGMGuildLobby";
inline constexpr std::string_view BGM_DAILYDUNGEON_LOBBY = "BGM1DailyDungeonLobby";
inline constexpr std::string_view BGM_CHAOS_LOBBY = "BGM1ChaosLobby";
inline constexpr std::string_view BGM_FIERY_PIT = "BGM1FieryPit";
inline constexpr std::string_view BGM_WORLD_MAP = "BGM2WorldMap";
inline constexpr std::string_view BGM_FOREST = "BGM2ForestMap";
inline constexpr std::string_view BGM_LOBBY = "BGM2Lobby";
inline constexpr std::string_view BGM_FULL_GACHA = "BGM2FullGacha";
inline constexpr std::string_view BGM_MOUNTAIN = "BGM2MountainMap";
inline constexpr std::string_view BGM_ARENA_LOBBY = "BGM3ArenaLobby";
inline constexpr std::string_view BGM_ARENA_BATTLE = "BGM3ArenaBattle";
inline constexpr std::string_view BGM_ARENA_MAIN_MENU = "BGM3ArenaMainMenu";

// --- Skills
inline constexpr std::string_view SKILL_BASH_SFX = "Bash";
inline constexpr std::string_view SKILL_CHARGE_SFX = "Charge";
inline constexpr std::string_view SKILL_ENERGY_BURST_SFX = "Energy Burst";
inline constexpr std::string_view SKILL_FATAL_SLASH_SFX = "Fatal Slash";
inline constexpr std::string_view SKILL_MADNESS_SFX = "Madness";
inline constexpr std::string_view SKILL_RAGING_FORCE_SFX = "Raging Force";
inline constexpr std::string_view SKILL_SHOCKWAVE_SFX = "Shockwave";
inline constexpr std::string_view SKILL_SWORD_CANNON_SFX = "Sword Cannon";
inline constexpr std::string_view SKILL_SWORD_IMPACT_SFX = "Sword Impact";
inline constexpr std::string_view SKILL_UNLIMITED_BLADES_SFX = "Unlimited Blades";

// --- Voices
inline constexpr std::string_view SWORDSMAN_VOICE_NEW_ATTACK1_SFX = "MaleS_Attack01";
inline constexpr std::string_view SWORDSMAN_VOICE_NEW_ATTACK2_SFX = "MaleS_Attack02";
inline constexpr std::string_view SWORDSMAN_VOICE_NEW_ATTACK3_SFX = "MaleS_Attack03";
inline constexpr std::string_view SWORDSMAN_VOICE_NEW_ATTACK4_SFX = "MaleS_Attack04";
inline constexpr std::string_view SWORDSMAN_VOICE_SKILL1_SFX = "MaleS_Battle01";
inline constexpr std::string_view SWORDSMAN_VOICE_SKILL2_SFX = "MaleS_Battle02";
inline constexpr std::string_view SWORDSMAN_VOICE_SKILL3_SFX = "MaleS_Battle03";
inline constexpr std::string_view SWORDSMAN_VOICE_SKILL4_SFX = "MaleS_Battle04";
inline constexpr std::string_view SWORDSMAN_VOICE_SKILL5_SFX = "MaleS_Battle05";
inline constexpr std::string_view SWORDSMAN_VOICE_SKILL6_SFX = "MaleS_Battle06";
inline constexpr std::string_view SWORDSMAN_GET_HIT1_SFX = "MaleS_Hit01";
inline constexpr std::string_view SWORDSMAN_GET_HIT2_SFX = "MaleS_Hit02";
inline constexpr std::string_view SWORDSMAN_GET_HIT3_SFX = "MaleS_Hit03";
inline constexpr std::string_view FEMALE_VOICE_ATTACK1_SFX = "FemaleS_Attack01";
inline constexpr std::string_view FEMALE_VOICE_ATTACK2_SFX = "FemaleS_Attack02";
inline constexpr std::string_view FEMALE_VOICE_ATTACK3_SFX = "FemaleS_Attack03";
inline constexpr std::string_view FEMALE_VOICE_ATTACK4_SFX = "FemaleS_Attack04";
inline constexpr std::string_view FEMALE_VOICE_SKILL_SFX = "FemaleS_Battle01";
inline constexpr std::string_view FEMALE_VOICE_SKILL1_SFX = "FemaleS_Battle02";
inline constexpr std::string_view FEMALE_VOICE_SKILL2_SFX = "FemaleS_Battle03";
inline constexpr std::string_view FEMALE_VOICE_SKILL3_SFX = "FemaleS_Battle04";
inline constexpr std::string_view FEMALE_VOICE_SKILL4_SFX = "FemaleS_Battle05";
inline constexpr std::string_view FEMALE_VOICE_SKILL5_SFX = "FemaleS_Battle06";
inline constexpr std::string_view FEMALE_VOICE_GET_HIT1_SFX = "FemaleS_Hit01";
inline constexpr std::string_view FEMALE_VOICE_GET_HIT2_SFX = "FemaleS_Hit02";
inline constexpr std::string_view FEMALE_VOICE_GET_HIT3_SFX = "FemaleS_Hit03";
inline constexpr std::string_view FEMALE_VOICE_GET_HIT4_SFX = "FemaleS_Hit04";

// --- Other effects
inline constexpr std::string_view BUTTON_TAP_SFX = "ButtonTap";
inline constexpr std::string_view BUY_SELL_SFX = "BuySell";
inline constexpr std::string_view CROWD_CHEER_SFX = "CrowdCheer";
inline constexpr std::string_view EQUIP_ARMOR_SFX = "EquipArmor";
inline constexpr std::string_view EQUIP_WEAPON_SFX = "WeaponEquip";
inline constexpr std::string_view EXP_BAR_SFX = "EXPBar";
inline constexpr std::string_view GOLD_PICK_UP_SFX = "GoldPickup";
inline constexpr std::string_view LEVEL_UP_SFX = "LevelUp";
inline constexpr std::string_view NEGATIVE_SFX = "Negative";
inline constexpr std::string_view RESTRICT_SFX = "Restrict";
inline constexpr std::string_view REVIVE_SFX = "Revive";
inline constexpr std::string_view SKILL_BUTTON_TAP_SFX = "SkillButtonTap";
inline constexpr std::string_view SKILL_EQUIP_SFX = "SkillEquip";
inline constexpr std::string_view STAGE_CLEAR_SFX = "StageCleared";
inline constexpr std::string_view STAR_ENGRAVED_SFX = "StarEngrave";
inline constexpr std::string_view START_BUTTON_SFX = "StartButton";
inline constexpr std::string_view TREASURE_BOX_SFX = "TreasureBox";
inline constexpr std::string_view UPGRADE_FAIL_SFX = "UpgradeFail";
inline constexpr std::string_view UPGRADE_SUCCESS_SFX = "UpgradeSuccess";
inline constexpr std::string_view UPGRADING_SFX = "Upgrading";
inline constexpr std::string_view ADVANCING_SFX = "Advancing";
inline constexpr std::string_view COMPANION_EVOLUTION_SFX = "CompanionEvolution";
inline constexpr std::string_view ARENA_MATCHING_SFX = "ArenaMatching";
inline constexpr std::string_view COLLECTION_SFX = "Collection";
inline constexpr std::string_view ATTENDANCE_REWARD_SFX = "AttendanceReward";
inline constexpr std::string_view EQUIP_POTION_SFX = "EquipPotion";
inline constexpr std::string_view UNEQUIP_POTION_SFX = "UnequipPotion";
inline constexpr std::string_view TRADE_REGIST_SFX = "TradeRegister";
inline constexpr std::string_view MERCHANT_SFX = "Merchant";
inline constexpr std::string_view TRADE_PURCHASE_SFX = "TradePurchase";
inline constexpr std::string_view CLEAR_REWARD_END_SFX = "ClearRewardEnd";
inline constexpr std::string_view DAILY_DUNGEON_CLEAR_SFX = "DailyDungeonClear";
inline constexpr std::string_view ITEM_POPUP_SCREEN_SFX = "ItemPopupScreen";
inline constexpr std::string_view POWER_CHANGE_SOUND_SFX = "PowerChangeSound";
inline constexpr std::string_view SLASH_MISS_SFX = "SlashMiss";
inline constexpr std::string_view SLASH_HIT_EFFECT_SFX = "SlashHitEffect";
inline constexpr std::string_view CaveSFX = "Cave_Ambience";
inline constexpr std::string_view JungleSFX = "Forest_Ambience";
inline constexpr std::string_view USE_POTION_SFX = "UsePotion";
inline constexpr std::string_view NO_POTION_SFX = "NoPotion";
inline constexpr std::string_view STONE_CRAFT_FAIL = "StoneCraftFail";
inline constexpr std::string_view STONE_CRAFT_SUCCESS = "StoneCraftSuccess";
inline constexpr std::string_view CARDSTART1 = "CardStartAnim";
inline constexpr std::string_view CARDSTART2 = "ProductionCardStart2";
inline constexpr std::string_view LEGENDARYCARD = "LegendaryAnimSound";
inline constexpr std::string_view NORMALCARD = "Normal_RareAnimSound";
inline constexpr std::string_view PRODUCTION_LIGHTIN_SOUND = "ProductionLigtingSound";
inline constexpr std::string_view SUCCESS_GET_ITEM_SOUND = "SuccessTing";
inline constexpr std::string_view FAIL_GET_ITEM_SOUND = "FailTing";
inline constexpr std::string_view UPGRADE_AND_GIVINGOPTION = "UpgradeAndGivingOption";
inline constexpr std::string_view EVOLUTION_SOUND = "EvolutionSound";
inline constexpr std::string_view NORMAL_UPGRADE = "NormalUpgradeSound";
inline constexpr std::string_view RUNE_EQUIP = "RuneEquip";
inline constexpr std::string_view RUNE_SUCCESS = "RuneSuccess";
inline constexpr std::string_view RUNE_FAIL = "RuneFail";

inline constexpr std::string_view CARD_TURNS = "Card animation_Sound";
inline constexpr std::string_view GUILD_BUFF_WAIT = "GuildBuffLevelUpWait";
inline constexpr std::string_view GUILD_BUFF_SUCCESS = "GuildBuffLevelUpSuccess";
inline constexpr std::string_view MAIL_SFX = "Mail";
inline constexpr std::string_view ORE_IS_FOUND = "GetSound";
inline constexpr std::string_view KEY_IS_FOUND = "KeyPackageSound";
inline constexpr std::string_view GUIDE_REWARD = "RewardsSound";
inline constexpr std::string_view CARD_IS_DEALT = "Tang";
inline constexpr std::string_view GUILD_BUFF_FAILS = "GuildBuffLevelUpFailed";
inline constexpr std::string_view ACCESSORY_IS_MADE = "AccessoryProductionSound";
inline constexpr std::string_view SUCCESS_WINDOW_OPENS = "SuccessWindowSound";
inline constexpr std::string_view ITEM_FALLS = "ItemDrop";
inline constexpr std::string_view BLACKSMITH_SPEAKS = "Blacksmith";
inline constexpr std::string_view MERCHANT_SPEAKS = "Merchant";
inline constexpr std::string_view CAPTAIN_SPEAKS = "Captain";
inline constexpr std::string_view GUIDE_SPEAKS = "Guide";
inline constexpr std::string_view CARD_SPINS = "Card Spin";
inline constexpr std::string_view WHEEL_TURNS = "WheelSound";
inline constexpr std::string_view WHEEL_STOPS = "WheelResult";

}  // namespace AudioNames
