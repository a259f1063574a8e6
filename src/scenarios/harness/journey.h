// Travel between locations, in one session or several, and a comparison of everything that has to survive it.
#pragma once

#include "model/records/keys.h"
#include "scenarios/harness/match_play.h"

/// The content of a save, one line for each item or construction. Values that change with time are left out, so that
/// two saves can be compared.
using SavedThings = std::multiset<std::string>;

class JourneyTest : public PlayTest {
protected:
    static constexpr auto Village = ELocationType::FishermanVillage, Station = ELocationType::Station,
                          Shelter = ELocationType::SheriffShelter;

    /// Replaces the sheriff's shelter by a workshop with one of each type of object that a location saves.
    void SubstituteResources() override;

    /// Continues the saved game or begins a new one, without the splash screen.
    void GoOn();
    void BackToMenu();
    /// Starts a trip that ends at once: sets coins and fuel to 100, and pays with them.
    void SetOut(ELocationType place);
    void Arrive(ELocationType place);
    void TravelTo(ELocationType place);
    static std::optional<ELocationType> Here();

    // Travel by hand: step on the train, open the map, choose a location.

    void StepOnTrain();
    void OpenMap();
    /// Taps the location's marker.
    void Choose(ELocationType place);

    /// Saves now and waits until the file is written.
    void Save();
    /// Saves a copy of the game with the pause menu, which stays open.
    void SaveCopy();
    /// Leaves the match and restores the copy with the main menu.
    void RestoreCopy();

    /// Returns everything that travels with the player.
    SavedThings Owned();
    /// Returns everything that stays in the current location.
    SavedThings Left();
};
/// Fails with a list of what was lost and what is new.
testing::AssertionResult Same(const SavedThings& now, const SavedThings& before);
