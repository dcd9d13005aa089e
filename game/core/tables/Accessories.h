// What accessories cost and can become, and the puzzles that bring new ones.
#pragma once
#include "game/core/records/AccessoryItem.h"

struct DictionaryAccUltimateInfo {  // one step of the ultimate upgrade
    float percent = 0;
    std::int64_t stat = 0, price = 0;
};

struct OptionData {
    AccessoryItem::AccessoryGrade grade = AccessoryItem::AccessoryGrade::None;
    AccessoryItem::ItemOptions option = AccessoryItem::ItemOptions::None;
    float min = 0, max = 0;
};

struct PuzzleMaterialData {
    int puzzleId = 0, grade = 0, puzzlePieceCount = 0;
    List<int> materialCounts;  // how many the player has of each piece

    void Reset(int pieceCount);
    void Reset() { Reset(puzzlePieceCount); }
    void SetPieceCount(const JSONNode& piece);  // stores how many of this piece the player has, as the server says
    bool IsCompletePuzzle() const;
};

namespace GameDictionary {

template <class T>
using ByGrade = Dict<AccessoryItem::AccessoryGrade, T>;

inline ByGrade<List<DictionaryAccUltimateInfo>> accUltimateInfoList;  // entry n is the step from level n to the next
inline ByGrade<int> accExpList;  // experience that an accessory gives when it is used up for another
inline ByGrade<List<std::int64_t>> accOptionPriceList, accUnlimitedOptionPriceList;
inline List<OptionData> charAccOptionDatas, companionAccOptionDatas, charAccUnlimitedOptionDatas;
inline Dict<int, PuzzleMaterialData> puzzleNeedMaterials;

}  // namespace GameDictionary
