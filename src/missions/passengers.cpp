// The passengers of the Thursday train.
#include "building/construction_place_utils.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/records/constructions_map.h"

namespace {

/// Turns to the player's face while they are near, as far as a neck can turn.
struct Onlooker final : Component, IFrameHook {
    void Frame() override {
        constexpr float DegreesPerSecond = 150;
        Transform& look = GetTransform();
        look.LocalRotation(
            RotateTowards(look.LocalRotation(), Goal(), DegreesPerSecond * GetEngine().clock.DeltaTime()));
    }

    Quaternion Goal() const {
        constexpr float Near = 7, MostAside = 75, MostUp = 30;
        const GameEntity* player = game_ ? game_->playerEntity() : nullptr; // characters may exist before the player
        if (!player || !player->hasLookPoint() || !player->lookPoint()) return {};
        Vector3 face = player->lookPoint()->Position();
        if (Distance(face, GetTransform().Position()) > Near) return {};
        Vector3 way = GetTransform().Parent()->InverseTransformPoint(face) - GetTransform().LocalPosition();
        float aside = std::atan2(way.x, way.z) * Rad2Deg, up = std::atan2(way.y, std::hypot(way.x, way.z)) * Rad2Deg;
        if (std::abs(aside) > 130) return {}; // behind the passenger's back
        return Quaternion::Euler(-std::clamp(up, -MostUp, MostUp), std::clamp(aside, -MostAside, MostAside), 0);
    }

    Needed<GameContext> game_{this};
};
REGISTER_COMPONENT(Onlooker)

/// The passengers sit between the walls that the player has built in the carriage, beside other things there.
struct PassengersView final : Component {
    void OnStarted() override {
        Arrange();
        isArranged_ = true;
    }
    /// Another mission shows them again, and the carriage may have changed.
    void OnEnabled() override {
        if (isArranged_) Arrange();
    }

    void Arrange() {
        for (Collider* body : GetObject().GetAllInChildren<Collider>())
            body->Enabled(false); // the player walks through them to the lever
        const GameEntity* carriage = game_->carriageEntity();
        if (!carriage || !carriage->hasConstructionsMap()) return;
        auto& passengers = GetObject().Children();
        auto places = PlacesOn(Sheltered(*carriage));
        auto taken =
            std::stable_partition(places.begin(), places.end(), [this](const Vector3& place) { return IsFree(place); });
        auto free = static_cast<size_t>(taken - places.begin());
        if (free >= passengers.size()) places.resize(free); // if there are too few, occupied places are used too
        for (size_t i = 0; i < passengers.size(); i++)
            passengers[i]->GetTransform().LocalPosition(places[i * places.size() / passengers.size()]);
    }

    static constexpr int Tile = 6, Edge = Tile / 2;

    /// Returns the tiles with the most walls beside them, in the one row of the deck.
    static std::vector<ConstructionPlace> Sheltered(const GameEntity& carriage) {
        const ConstructionsMap& built = carriage.constructionsMap();
        int last = static_cast<int>(carriage.bounds().Max().z / (Tile * ConstructionPlace::LENGTH)) * Tile, most = 0;
        std::vector<ConstructionPlace> tiles;
        for (ConstructionPlace tile{0, 0, -last}; tile.z <= last; tile.z += Tile) {
            int walls = !built.IsEmpty(tile + ConstructionPlace{Edge, 0, 0}) +
                        !built.IsEmpty(tile + ConstructionPlace{-Edge, 0, 0});
            if (walls > most) tiles.clear();
            most = std::max(most, walls);
            if (walls == most) tiles.push_back(tile);
        }
        return tiles;
    }
    static std::vector<Vector3> PlacesOn(const std::vector<ConstructionPlace>& tiles) {
        std::vector<Vector3> places;
        for (const ConstructionPlace& tile : tiles)
            for (int z = -2; z <= 2; z++)
                for (int x = -2; x <= 2; x++)
                    places.push_back(ConstructionPlaceVectorExtensions::ToVector3(tile + ConstructionPlace{x, 0, z}));
        return places;
    }
    bool IsFree(const Vector3& place) const {
        static const uint32_t things = Layers::Mask({"Default", "Interactable"});
        std::array<Collider*, 1> found;
        return !GetEngine().physics.OverlapBox(GetTransform().TransformPoint(place + Vector3::Up()), {0.2f, 0.7f, 0.2f},
                                               found, GetTransform().Rotation(), things, Triggers::Ignore);
    }

    Needed<GameContext> game_{this};
    bool isArranged_ = false;
};
REGISTER_COMPONENT(PassengersView)

} // namespace
