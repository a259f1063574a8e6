// Replacements for the game's services in scenarios, so that each run is the same and nothing interrupts it.
#pragma once

#include "engine/log/log.h"
#include "engine/streams/observers.h"
#include "engine/time/separate_thread_executor.h"
#include "environment/environment_settings.h"
#include "items/object_settings.h"
#include "places/location_service.h"
#include "places/location_settings.h"
#include "saves/save_records.h"
#include "services/offers/start_offers.h"
#include "services/review/app_review.h"
#include "world/state_dao.h"

namespace Mock {

/// Runs the work of other threads at once, and its callback in the next frame, so that results do not depend on the
/// machine.
template <class T = void>
class WorkAtOnce final : public Implements<ISeparateThreadExecutor<T>> {
public:
    explicit WorkAtOnce(MainThread& mainThread) : mainThread_(mainThread) {}

    void Execute(std::function<T()> work, typename ISeparateThreadExecutor<T>::Action mainThreadAction) override {
        try {
            if constexpr (std::is_void_v<T>) {
                work();
                if (mainThreadAction) mainThread_.Post(std::move(mainThreadAction));
            } else {
                mainThread_.Post([action = std::move(mainThreadAction), result = work()] { action(result); });
            }
        } catch (const std::exception& error) {
            Log::Error("[WorkAtOnce] {0}", error.what());
        }
    }

private:
    MainThread& mainThread_;
};

/// Keeps one record in memory for the length of the scenario.
template <class TDao, class T>
class InMemoryDao : public Implements<TDao> {
public:
    bool Exists() const override { return entity_ != nullptr; }
    std::shared_ptr<const T> Load() override { return entity_; }
    void Save(std::shared_ptr<const T> state, std::function<void(bool saved)> done) override {
        entity_ = std::move(state);
        if (done) done(true);
    }
    void Remove() override { entity_ = nullptr; }

private:
    std::shared_ptr<const T> entity_;
};
using InMemoryGeneralStateDao = InMemoryDao<IGeneralStateDao, GeneralState>;
using InMemoryLocationStateDao = InMemoryDao<ILocationStateDao, LocationState>;

/// Keeps one saved state in memory for all locations. The setter does nothing.
class ReadOnlyLocationStateDaoHolder final : public Implements<ILocationStateDaoHolder> {
public:
    std::shared_ptr<ILocationStateDao> Value() const override { return dao_; }
    void Value(std::shared_ptr<ILocationStateDao>) override {}

private:
    std::shared_ptr<ILocationStateDao> dao_ = std::make_shared<InMemoryLocationStateDao>();
};

class GameSceneNameProvider final : public Implements<ILocationSceneNameProvider> {
public:
    explicit GameSceneNameProvider(std::string name) : name_(std::move(name)) {}
    std::string SceneName() override { return name_; }

private:
    std::string name_;
};

/// Plays every location in the same scene.
class LocationSceneBase final : public Implements<ILocationSceneBase> {
public:
    explicit LocationSceneBase(std::string locationName) : name_(std::move(locationName)) {}
    const std::string& StartLocation() const override { return name_; }
    const std::string* GetSceneName(ELocationType) const override { return &name_; }

private:
    std::string name_;
};

class StartOffersService final : public Implements<IStartOffersService> {
public:
    bool AreDue() const override { return false; }
    void Display() override {}
};

class AppReviewService final : public Implements<IAppReviewService> {
public:
    bool NeedAppReview() const override { return false; }
    Stream<ERequestReviewStatus> RequestReview() override { return EmptyAppReviewWrapper().RequestReview(); }
    Stream<ELaunchReviewStatus> LaunchReview() override { return EmptyAppReviewWrapper().LaunchReview(); }
    void ReviewComplete() override {}
};

class DefaultItemBase final : public Implements<IDefaultItemsBase> {
public:
    explicit DefaultItemBase(std::vector<ItemVo> items) : items_(std::move(items)) {}
    const std::vector<ItemVo>& Items() const override { return items_; }
    const std::vector<ItemVo>& FromLessons() const override { return fromLessons_; }

private:
    std::vector<ItemVo> items_, fromLessons_;
};

/// The player does not grow hungry, thirsty or tired. The clock stands until the scenario sets its speed.
class EnvironmentSettings final : public Implements<IEnvironmentSettings> {
public:
    int realSecondToGameSeconds = 0;

    void ApplyPatch(const IPatch*) override {}
    float DecreaseHungerPerSec() const override { return 0; }
    float DecreaseThirstPerSec() const override { return 0; }
    float DecreaseEnergyPerSec() const override { return 0; }
    float DecreaseHealthPerSecFromHunger() const override { return 0; }
    float DecreaseHealthPerSecFromThirst() const override { return 0; }
    const Material& GetPreviewLootCollectedMaterial() const override { return material_; }
    float PreviewLootDestroyDelaySec() const override { return 1; }
    int RealSecondToGameSeconds() const override { return realSecondToGameSeconds; }

private:
    Material material_;
};

} // namespace Mock
