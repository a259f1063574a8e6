#pragma once

#include "engine/data/enums.h"

ENUM(EMissionId, Tutorial, FirstSteps, NewHome, ExitToExploration, FishermanVillage, ValuableFind, Pitfall, BobMedicine,
     MysteriousCatch, RuralMail, SheriffShelter, ThursdayTrain, KitchenGarden, HonestyShelf, BearsHunt, WhiteGoat,
     NightShift, PortersStill, EndOfTheLine, TheSwing)
ENUM(EMissionType, Tutorial, Story, Side)
ENUM(EMissionStatus, Created, Stopped, Running, Completed)
