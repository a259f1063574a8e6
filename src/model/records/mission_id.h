// All missions. Saves contain the numbers, so never change a member's number.
#pragma once

#include "model/records/mission_types.h"

ENUM_MEMBERS(EMissionId, Tutorial, FirstSteps, NewHome, ExitToExploration, FishermanVillage, ValuableFind, Pitfall,
             BobMedicine, MysteriousCatch, RuralMail, SheriffShelter, ThursdayTrain, KitchenGarden, HonestyShelf,
             BearsHunt, WhiteGoat, NightShift, PortersStill, EndOfTheLine, TheSwing)
