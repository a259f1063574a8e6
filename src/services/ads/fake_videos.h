// For tests of features that offer something for a video.
#pragma once

#include "services/ads/ads_service.h"

struct FakeVideos final : IRewardVideoService {
    bool exist = true;
    bool Exist() const override { return exist; }
    bool IsLoaded(const AdRequest&) override { return false; }
    void Preload(const AdRequest&) override {}
    void Show(const AdRequest&) override {}
};
