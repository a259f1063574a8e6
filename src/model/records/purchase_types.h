/*
 * Identifies what can be bought, where the offer was opened and what a claimed reward came from.
 * The first and last enums have gaps in their numbers, so not every number in their range is a
 * member.
 */
#pragma once

#include "engine/data/enums.h"

// `Coins_750` is 4 and the next member is set to 7, so 5 and 6 are unused and `Weapon_box_advance`
// is 8.
ENUM(EProductName, None, Coins_50, Coins_250, Coins_375, Coins_750, Weapon_box_simple = 7, Weapon_box_advance,
     Carpenters_workbench, Sewing_metalwork_craft, Metalwork_workbench, Melting_furnace, Electricians_workbench,
     Machine_press, Alembic, Chemical_Laboratory, Survival_points_small, Perk_points_small)

/// The place from which a purchase offer was opened.
ENUM(EIapSourceType, FrictionlessCraft, FullRevive, AfterIap, CompleteTutorial, Offers, CoinsHudButton,
     SmallSurvivalPointsHudButton, ExpandContainer, SpeedUpCrafting, UnlockCraftingSlot, OpenDropContainer,
     UnlockNextDayTasksInDiary, FullDiary, FullExtendedDiary, Sandbox, TakeDoubleItems, UnlockInnerContainer,
     FrictionlessRepair, FrictionlessImprovement, FrictionlessSpeedUpSingle, FrictionlessSpeedUpAll, StationRepair,
     RemoveBlockage, UnlockDoor, SpeedUpRestoration, UpgradeStation, Travel, FastTravel, SurvivalPoints, PerkPoints,
     CoinsToSurvivalPointsConvert, CoinsToPerkPointsConvert, UninstallWeaponModule, BuyWeaponModule, UpgradeAttribute)

ENUM(ERewardClaimSourceType, InAppPurchase, ResourcesForVideo, Quest = 3)
