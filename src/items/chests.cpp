// Chests, from the first look until the window opens.
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "model/game_ecs_systems.h"
#include "model/screen/item_windows.h"
#include "model/signal.h"
#include "model/systems/command_system.h"
#include "model/systems/game_modes.h"

// A declaration is enough, as the type serves only as a template argument here.
struct ChestWindow;

namespace {

using M = SignalMatcher;

struct InteractingChestFilterSystem final : AInteractingFilterSystem {
    // Mark runs only if the object is a chest and the game is not in PreEditPlacement, so other
    // objects are left unmarked by this system.
    bool Offer(GameEntity& object) override {
        return object.isChest() && !IsIn(game_, {GameMode::PreEditPlacement}) &&
               Mark<ChestInteractParameters>(object, InteractType::Chest, TypeOf(object));
    }
};
REGISTER_GAME_SYSTEM(InteractingChestFilterSystem)

struct OpenChestInteractedSystem final : AOpenInteractedSystem {
    bool IsOfKind(const GameEntity& object) const override { return object.isChest(); }
    // Opening goes through a signal that carries just the uid, so SignalOpenChestSystem also
    // serves other senders of that signal.
    void Open(GameEntity&, Uid uid) override { signal_.CreateEntity().AddSignalOpenChest(uid); }
};
REGISTER_GAME_SYSTEM(OpenChestInteractedSystem)

struct SignalOpenChestSystem final : ACommandSystem<M::SignalOpenChest> {
    void CarryOut(SignalEntity& signal) override {
        // The chest must be set before the window opens, so that the window finds the right uid
        // from the start.
        window_.SetChestUid(signal.signalOpenChest().ChestUid);
        OpenWindow<ChestWindow>(bus_, EWindowLayer::Local);
    }

    SignalBus& bus_ = Need();
    IChestViewController& window_ = Need();
};
REGISTER_GAME_SYSTEM(SignalOpenChestSystem)

} // namespace
