// The game's layers, and the sets of layers for ray casts.
#pragma once

#include "engine/scene/layers.h"

namespace Layers {

// These are numbers of single layers. The constants in `LayerMasks` are sets with bits for layers,
// so one kind cannot stand in for the other, even where the names match.
inline const int PlayerLayer = ByName("Player");
inline const int InteractableLayer = ByName("Interactable");
inline const int DefaultLayer = ByName("Default");
inline const int FloorLayer = ByName("Floor");
inline const int ZombieHeadLayer = ByName("ZombieHead");
inline const int ZombieTorsoLayer = ByName("ZombieTorso");
inline const int ZombieLegLayer = ByName("ZombieLeg");
inline const int AiLayer = ByName("Ai");
inline const int IgnoreRaycastLayer = ByName("Ignore Raycast");
inline const int WaterLayer = ByName("Water");
inline const int TrainLayer = ByName("Train");

} // namespace Layers

namespace LayerMasks {

inline const uint32_t Player = Layers::Mask({"Player"});
inline const uint32_t Interactable = Layers::Mask({"Interactable"});
inline const uint32_t Ground = Layers::Mask({"Ground"});
inline const uint32_t Floor = Layers::Mask({"Floor"});
inline const uint32_t InteractableAndAi = Layers::Mask({"Interactable", "Ai"});
inline const uint32_t GroundAndFloor = Layers::Mask({"Ground", "Floor"});
inline const uint32_t DefaultAndFloor = Layers::Mask({"Default", "Floor"});
inline const uint32_t Water = Layers::Mask({"Water"});
inline const uint32_t CharacterEquipment = Layers::Mask({"CharacterEquipment"});
inline const uint32_t Train = Layers::Mask({"Train"});
// Leaves out `Ai` and the zombie body parts.
inline const uint32_t Attackable = Layers::Mask({"Player", "Default", "Interactable"});
// Not literally every layer: water, trains, openings, character equipment and the zombie body
// parts are left out.
inline const uint32_t All = Layers::Mask({"Default", "Player", "Interactable", "Ground", "Floor", "Ai"});
// Differs from `All` by more than the player: `Ground` and `Floor` are missing as well, so a cast
// with it passes through them.
inline const uint32_t AllWithoutPlayer = Layers::Mask({"Default", "Interactable", "Ai"});
// Has the body parts but not `Ai`, so the layer of a hit tells which part was struck.
inline const uint32_t MeleeWeaponHitTargets = Layers::Mask({"ZombieHead", "ZombieLeg", "ZombieTorso"});
/// Triggers inside solid objects, through which bullets can fly.
inline const uint32_t Openings = Layers::Mask({"Opening"});
// A complement: whatever is not named here can be hit, including `Opening` and any layer added
// later.
inline const uint32_t RangeWeaponHitTargets = ~Layers::Mask({"Player", "Ai", "Ignore Raycast"});

} // namespace LayerMasks
