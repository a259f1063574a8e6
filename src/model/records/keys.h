// The keys of rows in the settings tables. Saves and tables contain the numbers, so never change a member's number.
#pragma once

#include "engine/data/enums.h"

/// All items and objects. The members are in `object_type.h`, because new ones are added often.
ENUM_ELSEWHERE(EObjectType)
/// All types of enemies. The members are in `enemy_type.h`.
ENUM_ELSEWHERE(EEnemyType)

ENUM(ObjectGroupType, Item = 1, Resource, Consumable, Structure, Container, Station, Tool)
ENUM(EStationType, None = -1, BasicWorkbench, Campfire, RainCatcher, CarpentersWorkbench, KitchenTable, Stove,
     ElectriciansWorkbench, Alembic, GardenBed, WeaponsWorkbench, Blueprint, MetalworkWorkbench, MeltingFurnace,
     MeatDryer, TanningRack, SewingTable, Millstones, RecyclingWorkbench, BricklayersWorkbench, MachinePress,
     SmallGameTrap, ChemicalLaboratory, MetalworkingMachine)
ENUM(ELocationType, FishermanVillage, Station, Home, WaveModeLocation, SheriffShelter, SummerHouse, BearShelter,
     ChemicalLaboratory, StartingZone)
/// Kinds of loot.
ENUM(EResourceType, Resource, Medicine, Clothing, Food, Drink, Weapon, Module, Trap, Book)
ENUM(ERewardType, Coins, Experience, Gasoline, Object, SurvivalPoints, PerkPoints)

ENUM(ENoiseType, PlayerRun, GunShot, PlayerWasAttacked, ZombieWasAttacked, RockThrow, Radio, TV, CarAlarm)

/// Actions that earn experience and survival points.
ENUM(EPlayerAction, None, Move, FoodAndDrink, CollectItem, CollectContainerItem, ContainerSearch, Craft, Harvest,
     EnemyKill, Swimming)
ENUM(EPlayerAttribute, Health, Hunger, Thirst, Stamina, Vitality, Strength, Stealth)
ENUM(EPerkType, HeatResistance, Medic, ThirstControl, HungerControl, IronLungs, ColdResistance)

ENUM(EEquipmentType, None, Weapon, Head, Underwear, Outerwear, Backpack, Pants, Boots)
ENUM(EWeaponAttackType, Melee, Range, Throwable)
ENUM(EWeaponModuleType, Silencer, Brake, Choke, Flashlight, Laser, ImprovedHandle, IncreasedDurability)
ENUM(EWeaponModuleSlot, Default, MultipleAllowed, Muzzle, Handle)
ENUM(EWeaponModuleEffect, Durability, AttackDistance, MinDamage, MaxDamage, Noise, CriticalDamageChance)
ENUM(EImprovementBonus, CritChance, Durability)

/// Actions of the use button.
FLAGS(InteractType, None, Loot = 1, Resource = 2, Station = 4, Placement = 8, Usable = 16, Weapon = 32,
      PlacedObject = 64, Note = 128, Ladder = 256, Door = 512, DropContainer = 1024, Chest = 2048)
ENUM(EDoorType, Default, Wood, Metal)
ENUM(EPrimitiveStructureType, Basement, Wall, Stair, Roof)
ENUM(ENoteBackType, Simple, Hard, Narrow, Old, Slate)
FLAGS(ERigHandsType, RightHand = 1, LeftHand = 2, GrabRight = 4, GrabLeft = 8)

ENUM(EMarkerType, Circle, Distance, Exclamation, Quest, Interactable)
ENUM(EMarkerApplyType, ApplyToAllObjects, ApplyToNearestObjects)

ENUM(ESurfaceType, Ground, Stone, Sand, Water, Wood)
ENUM(ESoundFxType, None, DoorOpen, DoorClose, ContainerInspect, ContainerOpen, TreeChop, StoneMining, Thump, ThumpSoft,
     Ak47Shot, DesertEagleShot, BaseballBatHit)
ENUM(FxType, None, WoodHit, StoneHit, ConcreteHit, DirtHit, MetalHit, SandHit, SoftBodyHit, GreensHit,
     AttackImpactMedium, AttackImpactBig, ProjectileMedium, GrenadeExplosion, FireExplosion)

/// Patterns of the lines in the log on the screen.
ENUM(GameLogType, AddItemToContainer, RemoveItemFromContainer, FailAddItem, ToolRequired, ExpandInventory, DealDamage)
ENUM(EGameNotificationType, EnterLocation)

/// The values are numbers of samples.
ENUM(EAntiAliasingType, AntiAliasingOff, AntiAliasing2X = 2, AntiAliasing4X = 4, AntiAliasing8X = 8)
ENUM(EExecuteActionServiceType, ExecuteActionForAdOrCoinsService, ExecuteActionForCoinsService)
ENUM(EBuildType, Debug, Release)
FLAGS(EStoreType, Editor = 1, GooglePlay = 2, AppStore = 4, Amazon = 8, Huawei = 16, Samsung = 32)
