// The account, its two characters and how it signed in.
#pragma once
#include <array>
#include <cstdint>

#include "engine/data/Digest.h"
#include "game/core/Game.h"
#include "game/core/records/BuildData.h"

namespace GameInformation {

enum class LoginType { Guest, Google, GameCenter, FirstLogin };

inline bool IsAgreementDone = false;  // the terms agreement was accepted
inline int LoginError = 0;            // why the account is suspended, as the server's code; 0: it is not
inline bool alreadyLogin = false;     // the account has signed in on this phone before
inline std::string userUniqueID;      // the account's unique id from the sign-in answer ("uuID")
inline int UserIDRandNumber = 0;      // the account's number, which the settings show to the player
inline int UserCharacterID = 0;  // the id of the character in play ("Char_ID" of the character's basic stat record)
inline std::string EmailAdress;  // the account's e-mail or sign-in address from the sign-in check
inline List<std::string> WordFilter;  // words that a character's name must not contain

inline bool isDualLogin = false;  // set by the duplicate-login check when the account signed in on another device
inline bool isDuplicateAccount = false;  // the player has been told of that duplicate login
// How many times the account has signed in, as the server said at this sign-in. If the server counts more later,
// another device has signed in.
inline int loginCount = 0;
// The id that the account signs in with: the phone's for guests, else that of the phone maker's service.
inline std::string emailID;

inline int CharacterPlayer = 0;  // the character in play, or the selected one: 0 male, 1 female
inline int SwordsmanCount = 0;   // the slot shown on the character select screen (0 male, 1 female)
inline int MalePlayerLevel = 0, FemalePlayerLevel = 0;
inline std::string MaleName, FemaleName;
inline std::string FinalUsername;           // the name of the character in play
inline std::array<double, 2> CharSelHp;     // HP shown for each slot on the character select screen
inline std::array<int, 2> CharSelMp;        // MP shown for each slot
inline std::array<double, 2> CharSelAtk;    // attack shown for each slot
inline std::array<double, 2> CharSelDef;    // defence shown for each slot
inline std::array<float, 2> CharSelCrit;    // critical rate shown for each slot
inline bool CharacterSetStart = false;      // play is being started with the shown character
inline bool setUp_CharacterSelect = false;  // the character select has to build its character figures again
inline bool isFromTitleScreen = false;      // the character select scene was entered from the title

inline LoginType loginType = LoginType::Guest;
inline BuildData::LocateType buildType() { return BuildData::Instance().locate; }
inline int Gender() { return CharacterPlayer; }  // 0 male, 1 female
inline void SetGender(int gender) { CharacterPlayer = gender; }
inline void SetUserUniqueID(const std::string& id) { userUniqueID = id; }

inline std::string Md5Sum(const std::string& strToEncrypt) { return Md5(strToEncrypt); }  // signs older requests

}  // namespace GameInformation
