// For tests of the player: a body with round numbers, and a screen that records what it is told.
#pragma once

#include "engine/data/text.h"
#include "engine/signals/declare_signals.h"
#include "items/icons.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/attribute_point.h"
#include "model/buff.h"
#include "model/screen/hud_panels.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/system_harness.h"
#include "model/systems/uid_generator.h"
#include "model/tables/tables.h"
#include "player/player_settings.h"
#include "player/progress/experience_settings.h"
#include "player/progress/perk_settings.h"
#include "player/progress/point_settings.h"
#include "vitals/attribute_buffs.h"
#include "vitals/damage.h"
#include "vitals/pace_settings.h"
#include "world/fake_tutorial.h"

class GameEntity;

// Tests choose the systems by name; tables, services and the body are ready once the constructor
// returns.
class PlayerWorld : public SystemHarness {
public:
    explicit PlayerWorld(std::vector<std::string_view> systems);
    ~PlayerWorld();

    /// Returns a player with all vitals at 100, without the systems that set them up.
    AttributeEntity& Attributes();
    // Can also refill an entity whose vitals a test has changed.
    static void Whole(AttributeEntity& entity);

    // Writes each call down as text ending in a semicolon. Adding a buff and then removing it
    // reads "+buff;-buff;". Clearing all buffs leaves no trace.
    struct Screen : IBuffsViewController, IDisplayLogViewController {
        std::string told;
        void AddBuff(BuffEntity&) override { told += "+buff;"; }
        void RemoveBuff(BuffEntity&) override { told += "-buff;"; }
        void ClearAllBuffs() override {}
        void Display(const std::string& message, bool, std::shared_ptr<const Sprite>, int count) override {
            told += Format(message, count) + ";";
        }
    };

    UidGenerator uids;
    SignalBus bus;
    FakeTutorial tutorial;
    Screen screen;
    // Declared before the body and shared by both player entities, the one in the game context and
    // the one with the attributes.
    const Uid player = UidGenerator::Next();
    // A reference to an entity of the game context, so it must not be used once that entity is
    // destroyed.
    GameEntity& body;

private:
    // Binds each listed factory once, both under its interfaces and under its own type.
    template <class... Factories>
    void BindFactories() {
        (..., container->BindInterfacesAndSelfTo<Factories>().AsSingle());
    }
};
