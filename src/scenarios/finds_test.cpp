// Each location hides an item that changes how the player fights or lives.

#include "items/container_service.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/match_play.h"
#include "world/linkable_view.h"

namespace {

// Checks for each listed find that a player can reach the named box in its location, open it and
// take the expected item. StandBefore has to bring the box into its interacting state before the
// test opens it and takes everything.
struct Find {
    std::string place, box;
    EObjectType thing;
};

class FindScenario : public PlayTest, public testing::WithParamInterface<Find> {
protected:
    void SubstituteResources() override { StartAfresh(); }

    /// Tries all sides, as some boxes can be reached from one side only.
    void StandBefore(const SceneObject& box) {
        Vector3 at = box.GetTransform().Position();
        const GameEntity* entity = box.Get<LinkableView>()->LinkedEntity();
        // Goes round the box in steps of 45 degrees, eight sides from 0 to 315, and stays at the
        // first where the box responds.
        for (float turn = 0; turn < 360 && !entity->isInteracting(); turn += 45) {
            // Turn 0 puts the player at z -1.1 from the box, turn 180 at z +1.1.
            SetPlayerPosition(at + Quaternion::Euler(0, turn, 0) * Vector3{0, -0.1f, -1.1f});
            LookAt(at);
            // The flag changes only while the game runs, so each side needs some time before the
            // loop tests it again.
            Pause(0.5f);
        }
        EXPECT_TRUE(entity->isInteracting());
    }
};
// Test names must be unique, so the item is part of them: one location occurs three times.
INSTANTIATE_TEST_SUITE_P(, FindScenario,
                         testing::Values(Find{"StartingZone", "Box behind the cabin", EObjectType::FootballHelmet},
                                         Find{"FishermanVillage", "Skipper's box", EObjectType::Revolver},
                                         Find{"Station", "Signalman's box", EObjectType::IncendiaryGrenade},
                                         Find{"SheriffShelter", "Evidence", EObjectType::BanditAS},
                                         Find{"SummerHouse", "Attendant's box", EObjectType::WestL3},
                                         Find{"ChemicalLaboratory", "Night watchman's box", EObjectType::M16_A1},
                                         Find{"ChemicalLaboratory", "Cash box", EObjectType::Laser},
                                         Find{"ChemicalLaboratory", "Box in warehouse 2",
                                              EObjectType::IncendiaryGrenade},
                                         Find{"Home", "Fitter's box", EObjectType::MechanicalParts}),
                         [](auto& find) { return find.param.place + "_" + NameOf(find.param.thing); });

TEST_P(FindScenario, EachSpecialItemCanBeTakenFromItsBox) {
    Load(GetParam().place);
    DestroyZombies();
    StandBefore(*InScenes().FindObject(GetParam().box));
    InteractWithContainer();
    Picture("find_" + GetParam().place);
    Press("[DropContainer] Button - TakeAll");
    // The box may hold several of the item, so one is enough.
    EXPECT_GT(SceneServices().Resolve<IContainerService>().GetCurrentPlayerCountByType(GetParam().thing), 0);
}

} // namespace
