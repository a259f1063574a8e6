// What the player sees while he plays, in the order in which it lies on the screen: the first one is in front.

#include "engine/container/named_services.h"
#include "engine/windows/window.h"

// Outside of the unnamed namespace: others open them by their classes.

struct GameHudWindow final : WindowBase {
    GameHudWindow()
        : WindowBase("Gameplay", {"QuestMonologueViewController",
                                  "QuestViewController",
                                  "MissionViewController",
                                  "DialogViewController",
                                  "ConstructionInfoViewController",
                                  "VitalParametersViewController",
                                  "HintViewController",
                                  "InfoMessageViewController",
                                  "KnockedViewController",
                                  "InteractViewController",
                                  "InWaterViewController",
                                  "InspectionViewController",
                                  "MoveViewController",
                                  "MarkerViewController", // never between a finger and the buttons
                                  "TouchpadViewController",
                                  "DamageViewController",
                                  "DisplayLogViewController",
                                  "AttackDamageLogViewController",
                                  "NotificationViewController",
                                  "PlayerExperienceViewController",
                                  "EnemyParametersViewController",
                                  "BackgroundViewController",
                                  "BuffsViewController"}) {}
};
REGISTER_UI(GameHudWindow)

struct WavesGameHudWindow final : WindowBase {
    WavesGameHudWindow()
        : WindowBase("Gameplay", {"WavesInteractViewController", "MoveViewController", "MarkerViewController",
                                  "TouchpadViewController", "DamageViewController", "AttackDamageLogViewController",
                                  "WavesVitalParametersViewController", "WaveInfoViewController",
                                  "WaveStatusViewController", "EnemyParametersViewController"}) {}
};
REGISTER_SERVICE(WavesGameHudWindow)
