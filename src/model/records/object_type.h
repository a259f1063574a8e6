// All items and objects: items, stations, furniture, containers. Saves and tables contain the numbers, so never change
// a member's number.
#pragma once

#include "model/records/keys.h"

// A member's number is its position, counted from zero: `None` is 0, `Plank` 1, `StoneBoulder` 2.
// Add new members only at the end, since inserting, sorting or deleting one shifts all that
// follow; even `NotUsed` holds a number, and without it `Jeans` and the rest would move down by
// one. `None` must stay first, because `EObjectType{}` gives zero. Don't convert to related enums
// by casting or by a fixed offset: `Campfire` is 1 in `EStationType`, where this list has `Plank`,
// and `IncreasedDurability` and `ImprovedHandle` stand in the opposite order in
// `EWeaponModuleType`.
ENUM_MEMBERS(EObjectType, None, Plank, StoneBoulder, Tree, Wood, Stone, Gasoline, Axe, WoodenFloor, WoodenWall, Apple,
             BottleOfWater, DropContainer, Bonfire, Workbench, IronOre, Nail, Anvil, Bucket, Brazier, BlacksmithTongs,
             Coin, Rope, Chest, RadioTablet, DesertEagle, MP003, Ak47, Note, Door, DropContainerKey, FootballHelmet,
             BaseballBat, MilitaryDuffelBackpack, PrimitiveGrenade, IncendiaryGrenade, Ladder, Seeds, Berries,
             PlantFiber, EdibleMushroom, MechanicalParts, DecayedWires, OldCarBattery, ScrapIron, RubberParts, Rags,
             Glue, Salt, Sugar, GlassBottle, AluminumCan, PlasticBottle, SulfurOre, IronPlate, Clamps, Fabric, Thread,
             WoodenBlock, IronPipe, ThickFabric, Iron, Copper, Aluminum, Wire, Bolts, Nuts, Glass, Cement, Paper, Lead,
             SulfuricAcid, Rubber, Sulfur, Alcohol, Explosives, Creosote, Antiseptic, CopperWire, Battery, LightBulb,
             RawMeat, RawLeather, Leather, TannedLeather, Flour, Margarine, Oil, Fertilizer, Onion, Radish, Lettuce,
             Beet, Tomato, CannedFood, Chocolate, Chips, RoastedMeat, DriedMeat, Bread, Pizza, EnergyDrink, Bandages,
             Painkillers, Medicine, Antidote, LifeGivingTincture, Stimulator, CombatDecoction, BarbedWire,
             ExplosiveMine, ScientificJournal, SurvivorNotes, Makarov, Revolver, WestL3, BanditAS, Uzi, SIG_SG552,
             M16_A1, FN_SCAR_L, SteyrAUG, FranchiSPAS_12, Hammer, BasicWorkbench, Campfire, WeaponsWorkbench,
             CarpentersWorkbench, GardenBed, MetalworkWorkbench, RainCatcher, Alembic, ElectriciansWorkbench,
             KitchenTable, MeltingFurnace, Stove, NotUsed, Jeans, Windbreaker, Shirt, Sneakers, MeatDryer, TanningRack,
             SewingTable, Millstones, RecyclingWorkbench, BricklayersWorkbench, MachinePress, SmallGameTrap,
             ChemicalLaboratory, MetalworkingMachine, Silencer, Brake, Choke, Flashlight, Laser, IncreasedDurability,
             ImprovedHandle, TouristBackpack, MilitaryBackpack)
