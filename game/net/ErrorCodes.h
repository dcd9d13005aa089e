// The result codes of the game server, and what the player is told.
#pragma once
#include <map>
#include <string>

#include "game/core/Game.h"

enum class eError {
    Success = 1,
    Failure = 0,
    DBConnectError = -1,
    DBQueryError = -2,
    ClientDataError = -10,
    DecryptionError = -11,
    BlockUser = -12,
    LoginFailure = -13,
    NoUserCharacter = -14,
    NumberAlreadyChanged = -15,
    GoldLack = -16,
    GemLack = -17,
    Equipment_is_Different = -18,
    NicknameOverlap = -19,
    AccessoryMatierlError = -20,
    InventoryFull = -21,
    MatierlCountLack = -22,
    UuidTimeout = -23,
    StoreYypeError = -24,
    Accessory_MaxEnhancementError = -25,
    End_of_UpgradeCount = -26,
    TardeError = -27,
    Normal_AccessoryUpgradeFull = -28,
    Rare_AccessoryUpgradeFull = -29,
    Unique_AccessoryUpgradeFull = -30,
    Legendary_AccessoryUpgradeFull = -31,
    AccessoryRankError = -32,
    AccessoryUltimateUpgradeFailure = -33,
    AccessoryUltimateUpgradeDestruction = -34,
    AccessoryOptionScrollLack = -35,
    MaterialAdvancedCreateFaile_MaterialLack = -36,
    MinLevelError_10 = -37,
    WeaponInventoryFull = -38,
    ArmorInventoryFull = -39,
    CompanionInventoryFull = -40,
    PotionInventoryFull = -41,
    MaterialInventoryFull = -42,
    AccessoryInventoryLack = -43,
    CostumInventoryFull = -44,
    StaminaLack = -45,
    StardustLack = -46,
    SocketUnlockMaterialLcak = -47,
    PieceOfLifeLcak = -48,
    UniqueOptionGive_MatierlLcak = -49,
    WeaponOrArmorSocket_MaterialLcak = -50,
    MailTypeError = -51,
    PotionNoMateirl = -52,
    PotionCreateFail = -53,
    AttendanceNotCharacterName = -54,
    AttendanceNotCharacterGender = -55,
    AttendanceNotCharacter = -56,
    AttendanceNot = -57,
    AttendanceNotData = -58,
    AttendanceNotDateError = -59,
    AttendanceNotTableCharacter = -60,
    EvolutionStonFaile = -61,
    EvolutionStonNotSelect = -62,
    ChaosGateStartError = -145,
    TradeGoldMin = -148,
    TradeGemMin = -149,
    ArenaStartError = -150,
    ItemExchangeError = -159,
    ItemExchangeLack = -160,
    ItemExchangeFail = -161,
    KeyOverflow = -202
};

class ErrorCodes {
public:
    static std::string Key(int code);  // the text in English, by which language files know it; "" if there is none
    static bool IsKey(std::string_view words);  // whether `Key` returns these words for some code
    static std::string ToString(int code);      // the text in the player's language
    static std::string ErrorString(int code);   // returns the same text, and shows it to the player
    static const std::map<int, std::string>& PurchaseErrorTexts();
};

struct ErrorCheck {
    // Returns true, and shows an error message, if a plain answer of an older script lacks a value or is a warning of
    // the server.
    static bool EchoErrorCheck(const std::string& ErrorCode, const List<std::string>& Data);
    static bool EchoErrorCheck(const std::string& ErrorCode, const std::string& Data) {
        return EchoErrorCheck(ErrorCode, List<std::string>{Data});
    }
};
