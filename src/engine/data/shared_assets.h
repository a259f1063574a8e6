// Assets that several users share. They stay as long as one user needs them, and some time longer.
#pragma once

#include "engine/container/type_id.h"
#include "engine/data/resources.h"
#include "engine/time/timers.h"

/// An asset that is being loaded, is in use, or will soon be released.
struct SharedAsset {
    virtual ~SharedAsset() = default;
    int users = 0;
    float releaseAfterS = 0;
    Subscription loading, release;
};
template <class T>
struct SharedAssetOf final : SharedAsset {
    std::shared_ptr<const T> object;
    Observers<const T&> waiting;

    void Load(Resources& resources, const std::string& path) {
        loading.End();
        if constexpr (std::is_same_v<T, Json>) object = resources.Load(path);
        else object = std::make_shared<const T>(resources.Load<T>(path));
        std::exchange(waiting, {}).Notify(*object);
    }
};

/// Keeps an asset loaded for one user, until this object is destroyed or `Dispose` is called.
template <class T>
class AssetHandle {
public:
    AssetHandle(std::shared_ptr<SharedAssetOf<T>> asset, std::function<void()> load, Subscription claim)
        : asset_(std::move(asset)), load_(std::move(load)), claim_(std::move(claim)) {}

    bool IsDone() const { return asset_->object != nullptr; }
    float Progress() const { return IsDone() ? 1 : 0; }
    /// Calls back at once if the asset is already loaded.
    Subscription OnLoad(std::function<void(const T&)> onLoaded) {
        if (!IsDone()) return asset_->waiting.Add(std::move(onLoaded));
        onLoaded(*asset_->object);
        return {};
    }
    const T& LoadImmediate() {
        if (!IsDone()) load_();
        return *asset_->object;
    }
    void Dispose() { claim_.End(); }

private:
    std::shared_ptr<SharedAssetOf<T>> asset_;
    std::function<void()> load_;
    Subscription claim_;
};

class ResourcesManager {
public:
    ResourcesManager(Resources& resources, Timers& timers) : resources_(resources), timers_(timers) {}

    /// Loads the asset in the next frame, unless it is there already. It is released `releaseAfterS` seconds after its
    /// last user has gone. If users ask for different times, the longest one counts.
    template <class T>
    AssetHandle<T> GetAsset(const std::string& path, float releaseAfterS) {
        Key key{path, IdOf<T>};
        auto& known = (*assets_)[key];
        if (!known) known = std::make_shared<SharedAssetOf<T>>();
        auto asset = std::static_pointer_cast<SharedAssetOf<T>>(known);
        auto load = [weak = std::weak_ptr(asset), &resources = resources_, path] {
            if (auto alive = weak.lock()) alive->Load(resources, path);
        };
        if (!asset->object && !asset->users) asset->loading = timers_.NextFrame(load);
        return AssetHandle<T>(asset, load, Claim(key, *asset, releaseAfterS));
    }
    /// How many assets are loaded or being loaded.
    size_t Count() const { return assets_->size(); }

private:
    using Key = std::pair<std::string, TypeId>;
    using Assets = std::map<Key, std::shared_ptr<SharedAsset>>;
    Subscription Claim(const Key& key, SharedAsset& asset, float releaseAfterS);

    Resources& resources_;
    Timers& timers_;
    std::shared_ptr<Assets> assets_ = std::make_shared<Assets>();
};
