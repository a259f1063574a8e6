// The views of the HUD, from front to back.

#include "engine/container/named_services.h"
#include "engine/windows/window.h"

// Outside the unnamed namespace, because other files open these windows by their classes.

struct GameHudWindow final : WindowBase {
    // The order of the names is the order of depth: an earlier name lies in front of a later one,
    // so moving a line changes which view covers which. "InWaterViewController" comes before
    // "MarkerViewController", for example, so a marker cannot cover the swim buttons. The names
    // are plain strings that the compiler does not compare with the classes, so a renamed
    // controller has to be renamed here too.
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
                                  "MarkerViewController", // behind all buttons, so that markers never block them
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
    // Has the same "Gameplay" name as GameHudWindow, but a shorter list, in which the interaction
    // and vital parameter views are replaced by their wave variants. "InWaterViewController" is
    // not listed, so this window brings no swim buttons.
    WavesGameHudWindow()
        : WindowBase("Gameplay", {"WavesInteractViewController", "MoveViewController", "MarkerViewController",
                                  "TouchpadViewController", "DamageViewController", "AttackDamageLogViewController",
                                  "WavesVitalParametersViewController", "WaveInfoViewController",
                                  "WaveStatusViewController", "EnemyParametersViewController"}) {}
};
REGISTER_SERVICE(WavesGameHudWindow)
