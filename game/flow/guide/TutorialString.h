// All texts of the guide, by name and number. Nothing reads them: the lessons hold their own texts.
#pragma once
#include <array>
#include <string>

struct TutorialString {
    using Key = const char*;
    Key guideNPCMessage = "Guide [Maya]";

    // --- In the village
    Key lobbyFirstDialogue = "Tap and hold on any direction to start moving", lobbyFirstDialogueA = "Hi",
        lobbyFirstDialogueB =
            "welcome!, you must be the new recruit, Many things have changed here due to the unusual "
            "behavior of spirits  on the outskirt of our village.",
        lobbySecondDialog =
            "We are still investigating the reasons for their unusual behavior but for the time being, "
            "you must stop them at all cost to protect the lives of our villagers. Follow me!",
        lobbyThirdDialogue =
            "That was awesome battle skills you have there. Spirits drop coins, equipment and other "
            "useful items you can use in battle. Don’t forget to check your inventory from time to "
            "time.",
        lobbyBlackSmithDialogue = "Blacksmith tutorial start",
        lobbyFourthDialogueA =
            "Nice to see you again! I see you’ve grown more stronger since we last met.  You even "
            "caught a spirit. They were naturally kind and friendly before all this chaos started to "
            "happen.",
        lobbyFourthDialogueB = "They are really good help in battle, make sure to make the best out of them.",
        lobbyInventoryDialogue =
            "Spirits drop items you can use in battle. higher item level increases your chance of "
            "survival.",
        lobbySkillsDialogue =
            "You can unlock powerful skills when you reach certain level. Skills are very useful in "
            "battle  and it can help you eliminate spirits much faster.",
        lobbyUpgradeDialogue =
            "Upgraded equipment boost your attack and defense. Be sure to upgrade your equipment "
            "from time to time",
        lobbyAdvanceDialogue =
            "Advancing gives additional boost to your equipment. Continue to advance your equipment "
            "to easily win the battle.",
        lobbyCompleteTutorialDialogue =
            "That looks sharp! Be careful with that! Now, I’ve taught everything you need. "
            "Carry on with your adventures and may the Goddess bless you in your "
            "adventures!",
        lobbyCompanionStrengthenAndEvolveDialogue = "Companion strengthen and evolve tutorial start",
        lobbySkillsFinishDialogue = "Skill set finish";

    // --- In the first fight
    std::array<Key, 5> forestDialogue{
        "Spirits usually fight on group, you must eliminate them fast before the rest of them shows up.",
        "Remember, You can use your skills to deal more damage.", "Skills uses Mana. Keep an eye on your MP.",
        "Watch out for your HP too, you will no longer be able to battle once it reaches zero.",
        "Finish them fast so we can go back to our village."};

    // --- Hints beside the hand that points to what the player should tap
    Key dialogueWorldMapA = "Let's go adventure! Choice the stage",
        dialogueWorldMapPotionSlot = "You forgot to equip a potion. Let's equip a potion",
        dialogueWorldMapPotionEquip = "Equip the MP Potion", dialogueWorldMapPotionClose = "Tap to Close button",
        dialogueWorldMapB = "Tap to start button and playing the adventure";
    Key dialogueForestA = "Tap to start Auto-Play", dialogueForestB = "Tap to Strike once",
        dialogueForestC = "Tap to return to Lobby";
    Key dialogueInventoryA = "Tap to open inventory", dialogueInventoryB = "Tap equipment to see its properties",
        dialogueInventoryC = "Tap to equip", dialogueInventoryD = "Tap on the Armor Tab to see your acquired armor",
        dialogueInventoryE = "Tap equipment to see its properties",
        dialogueInventoryG = "Tap on the back button to return to lobby";
    Key dialogueCompanionA = "Tap to open Companion Menu", dialogueCompanionB = "Tap Companion to see its properties",
        dialogueCompanionB2 = "Tap Companion to see its properties 1",
        dialogueCompanionB3 = "Tap Companion to see its properties 2",
        dialogueCompanionC = "Tap Summon to take a companion to battle",
        dialogueCompanionD = "Tap on the Back button to return to lobby",
        dialogueCompanionF = "Click to the Strengthen button", dialogueCompanionF2 = "Choice the companion",
        dialogueCompanionF3 = "Choice the companion 2", dialogueCompanionG = "Strengthen start",
        dialogueCompanionH = "Click to the evolve button";
    Key dialogueSkillsA = "Tap on Skill to have a view of your skills",
        dialogueSkillsB1 = "Tap on the skill icon to see its properties",
        dialogueSkillsB = "Tap on Learn Skill to start", dialogueSkillsC = "Tap to Learn Skill",
        dialogueSkillsD = "Tap to Equip the skill", dialogueSkillsE = "Tap to return to lobby";
    Key dialogueBlacksmithA = "Tap on the Blacksmith to see his services",
        dialogueBlacksmithB = "Tap on the Upgrade button",
        dialogueBlacksmithC = "Tap on Weapon to be used for the upgrade process",
        dialogueBlacksmithD = "Tap to use equipment as material for the upgrade",
        dialogueBlacksmithE = "Tap to start Upgrade", dialogueBlacksmithF = "Tap to return to lobby",
        dialogueBlacksmithG = "Press the weapon / equipment.";

    // Returns a text of the first fight (`tip`) or of the village; nullptr if there is none with this index.
    Key Item(int index, bool tip) const {
        const std::array<Key, 13> said{lobbyFirstDialogueB,
                                       lobbySecondDialog,
                                       lobbyThirdDialogue,
                                       lobbyBlackSmithDialogue,
                                       lobbyFourthDialogueA,
                                       lobbyFourthDialogueB,
                                       lobbyInventoryDialogue,
                                       lobbySkillsDialogue,
                                       lobbyUpgradeDialogue,
                                       lobbyAdvanceDialogue,
                                       lobbyCompleteTutorialDialogue,
                                       lobbyCompanionStrengthenAndEvolveDialogue,
                                       lobbySkillsFinishDialogue};
        auto at = std::size_t(index);  // a negative index becomes a huge one
        if (tip) return at < forestDialogue.size() ? forestDialogue[at] : nullptr;
        return at < said.size() ? said[at] : nullptr;
    }
};
