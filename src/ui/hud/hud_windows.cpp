// What the player sees while he plays, in the order in which it lies on the screen: the first one is in front.

#include "engine/container/named_services.h"
#include "engine/windows/window.h"

// Outside of the unnamed namespace: others open them by their classes.

class GameHudWindow final : public WindowBase {
public:
    std::string Name() const override { return "Gameplay"; }

protected:
    void AddControllers() override {
        AddControllersNamed({"QuestMonologueViewController",
                             "QuestViewController",
                             "MissionViewController",
                             "DialogViewController",
                             "ConstructionInfoViewController",
                             "MarkerViewController",
                             "VitalParametersViewController",
                             "HintViewController",
                             "InfoMessageViewController",
                             "KnockedViewController",
                             "InteractViewController",
                             "InWaterViewController",
                             "InspectionViewController",
                             "MoveViewController",
                             "TouchpadViewController",
                             "DamageViewController",
                             "DisplayLogViewController",
                             "AttackDamageLogViewController",
                             "NotificationViewController",
                             "PlayerExperienceViewController",
                             "EnemyParametersViewController",
                             "BackgroundViewController",
                             "BuffsViewController"});
    }
};

class WavesGameHudWindow final : public WindowBase {
public:
    std::string Name() const override { return "Gameplay"; }

protected:
    void AddControllers() override {
        AddControllersNamed({"WavesInteractViewController", "MoveViewController", "TouchpadViewController",
                             "DamageViewController", "AttackDamageLogViewController",
                             "WavesVitalParametersViewController", "WaveInfoViewController", "WaveStatusViewController",
                             "EnemyParametersViewController"});
    }
};

REGISTER_SERVICE(GameHudWindow)
REGISTER_SERVICE(WavesGameHudWindow)
