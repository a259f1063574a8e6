/*
 * Checks the worn models against the item settings, then dresses the player and lets them walk, to
 * see that clothes move with the body.
 */
#include "items/object_settings.h"
#include "model/records/object_type.h"
#include "player/yard_harness.h"
#include "world/model_view.h"

#include <gtest/gtest.h>

namespace {

TEST(EquipmentModels, EveryWearableItemHasAModel) {
    PlayerYard yard;
    auto& equipment = yard.container->Resolve<YardEquipment>();
    std::set<EObjectType> modelled;
    for (auto& model : equipment.models) modelled.insert(model->objectType);
    for (auto& object : yard.container->Resolve<IObjectsSettingBase>().AllObjects()) {
        bool isWorn = object.equipmentType != EEquipmentType::None && object.equipmentType != EEquipmentType::Weapon;
        // Compares both ways: a wearable item without a model fails, and so does a model for
        // something that is not worn.
        EXPECT_EQ(modelled.contains(object.type), isWorn) << NameOf(object.type);
    }

    for (EObjectType type : {EObjectType::FootballHelmet, EObjectType::Windbreaker, EObjectType::Jeans,
                             EObjectType::Sneakers, EObjectType::TouristBackpack})
        equipment.EnableModel(type);
    yard.container->Resolve<YardHud>().stick = {0, 1};
    // Walking takes the feet out of their resting pose, so a shoe that did not follow its bone
    // would be left more than 1 cm behind.
    yard.Seconds(0.6f);
    SceneObject& shoe = *equipment.models.front()->GetObject().Parent()->Find("Sneakers/LeftFoot");
    EXPECT_LT(Distance(shoe.GetTransform().Position(),
                       yard.player->modelView()->Animator().Bone(EBone::LeftFoot)->Position()),
              0.01f);
    yard.Picture("worn", Vector3{1.6f, 0.4f, 1.6f});
    yard.Picture("wornBack", Vector3{1.6f, 0.4f, -1.6f});
}

} // namespace
