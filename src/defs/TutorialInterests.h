// What tutorials can wait for: things that happen in the game, by the names under which all its parts report them
// (TutorialManager::sendInterest). The city's events are reported under their own names, too.
#pragma once

namespace ZOL {

// Holds constants and no state, so it is used through its name and needs no object. The strings
// are what data and reporters have to agree on: changing one breaks matches on the old spelling
// without a compile error, while renaming a constant is caught by the compiler. Compare the text
// and not the pointers, because equal string literals need not share an address; a
// std::string_view on one side is enough. Letter case counts in such a comparison.
struct TutorialInterests {
    // Static constexpr members are implicitly inline, so the header can be included in many places
    // without a separate definition. The group is one declaration: each further name needs its own
    // star, which belongs to the name and not to the type. The string is the constant's name
    // without the k and with a small first letter, except for kTimerHit ("timer"), kAffirmative
    // ("affirmativeInterest"), kNegative ("negativeInterest") and, in the second group,
    // kAssetDownloaded ("assetsDownloaded"). So search the data for the string, not for a spelling
    // derived from the constant.
    static constexpr const char
        *kPopupClose = "popupClose",
        *kButtonDown = "buttonDown", *kButtonClick = "buttonClick", *kButtonClickBubble = "buttonClickBubble",
        *kInputTap = "inputTap", *kInputTapRecognised = "inputTapRecognised", *kInputDrag = "inputDrag",
        *kInputPinch = "inputPinch", *kBuildingPlace = "buildingPlace", *kBuildingCancel = "buildingCancel",
        *kBuildingDragged = "buildingDragged", *kBuildingSelected = "buildingSelected",
        *kBuildingDeselected = "buildingDeselected", *kBuildingReconstructed = "buildingReconstructed",
        *kScavSelect = "scavSelect", *kScavDeselect = "scavDeselect", *kScreenOpen = "screenOpen",
        *kScreenAttached = "screenAttached", *kScreenClose = "screenClose", *kScreenFocused = "screenFocused",
        *kNextPress = "nextPress", *kBuildPanelLaunched = "buildPanelLaunched", *kConditionMet = "conditionMet",
        *kConditionFailed = "conditionFailed", *kCameraTransitioned = "cameraTransitioned",
        *kBattleLoaded = "battleLoaded", *kBattleStarted = "battleStarted", *kBattleEnded = "battleEnded",
        *kBattleWon = "battleWon", *kBattleLost = "battleLost", *kCookieSet = "cookieSet", *kUnitPlaced = "unitPlaced",
        *kUnitDied = "unitDied", *kTimerHit = "timer", *kRepeatsDone = "repeatsDone", *kLoginFinished = "loginFinished",
        *kCardSelected = "cardSelected", *kCardDeselected = "cardDeselected", *kCardDragStart = "cardDragStart",
        *kCardDragEnd = "cardDragEnd", *kCardAddToDeck = "cardAddToDeck",
        *kCardManagementCardClick = "cardManagementCardClick", *kCardReactivateReady = "cardReactivateReady",
        *kShowMissionResults = "showMissionResults", *kShowGachaItem = "showGachaItem",
        *kShowGachaSummary = "showGachaSummary", *kGenerationCollected = "generationCollected",
        *kQuestCollected = "questCollected", *kWorkerPickedUp = "workerPickedUp", *kWorkerDropped = "workerDropped",
        *kWorkerHired = "workerHired", *kWorkerAssigned = "workerAssigned", *kWorkerRejected = "workerRejected",
        *kWorkerHireFail = "workerHireFail", *kCityIconShow = "cityIconShow", *kCityIconHide = "cityIconHide",
        *kAnimatedPopupTextComplete = "animatedPopupTextComplete", *kShooterUpdated = "shooterUpdated",
        *kShooterEvent = "shooterEvent", *kShooterPlayerShot = "shooterPlayerShot",
        *kShooterPlayerReload = "shooterPlayerReload", *kShooterPlayerSwitch = "shooterPlayerSwitch",
        *kShooterPlayerHurt = "shooterPlayerHurt", *kShooterPlayerPullFinished = "shooterPlayerPullFinished",
        *kShooterSlotCheckPass = "shooterSlotCheckPass", *kShooterSlotCheckFail = "shooterSlotCheckFail",
        *kShooterEnd = "shooterEnd", *kShooterActive = "shooterActive", *kTutorialEnd = "tutorialEnd",
        *kAffirmative = "affirmativeInterest", *kNegative = "negativeInterest", *kCheckListeners = "checkListeners",
        *kNarrativeNext = "narrativeNext", *kNarrativeComplete = "narrativeComplete", *kSkipAll = "skipAll";

    // Data may name these, but nobody sends them.
    static constexpr const char *kBuildingComplete = "buildingComplete", *kBuildPanelClosed = "buildPanelClosed",
                                *kBuildingUpgraded = "buildingUpgraded", *kNameAccepted = "nameAccepted",
                                *kViewAdded = "viewAdded", *kViewRemoved = "viewRemoved",
                                *kStartViewLoaded = "startViewLoaded", *kStartViewReady = "startViewReady",
                                *kTrainViewSetup = "trainViewSetup", *kCombatCollectVisible = "combatCollectVisible",
                                *kHeroCommand = "heroCommand", *kHomeLoaded = "homeLoaded", *kHomeReady = "homeReady",
                                *kAssetDownloaded = "assetsDownloaded", *kWorkerDragStart = "workerDragStart",
                                *kWorkerDragEnd = "workerDragEnd", *kCartDragStart = "cartDragStart",
                                *kCartDragEnd = "cartDragEnd", *kCardUpgradeInitiated = "cardUpgradeInitiated",
                                *kCardUpgradeComplete = "cardUpgradeComplete", *kOrderDragStart = "orderDragStart",
                                *kOrderDragEnd = "orderDragEnd", *kActivityComplete = "activityComplete",
                                *kActivityCheckPass = "activityCheckPass", *kActivityCheckFail = "activityCheckFail",
                                *kWorkerPanelOpened = "workerPanelOpened", *kWorkerPanelClosed = "workerPanelClosed",
                                *kGoodPickedUp = "goodPickedUp", *kGoodDropped = "goodDropped",
                                *kCityZoomOut = "cityZoomOut", *kCityZoomIn = "cityZoomIn";
};

} // namespace ZOL
