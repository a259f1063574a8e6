/*
 * Counts the users of an asset: a new claim cancels a pending release, and the end of the last
 * claim stops loading and drops the asset, at once or after the longest delay asked for.
 */
#include "engine/data/shared_assets.h"

Subscription ResourcesManager::Claim(const Key& key, SharedAsset& asset, float releaseAfterS) {
    asset.users++;
    asset.release.End();
    asset.releaseAfterS = std::max(asset.releaseAfterS, releaseAfterS);
    // The weak pointer lets a claim outlive the manager; ending it then does nothing.
    return Subscription([assets = std::weak_ptr(assets_), &timers = timers_, key] {
        auto alive = assets.lock();
        if (!alive) return;
        SharedAsset& asset = *alive->at(key);
        if (--asset.users) return;
        asset.loading.End();
        auto drop = [assets, key] {
            if (auto alive = assets.lock()) alive->erase(key);
        };
        if (asset.releaseAfterS > 0) asset.release = timers.After(asset.releaseAfterS, drop);
        else drop();
    });
}
