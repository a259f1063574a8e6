// The build type and the store of this build.
#pragma once

#include "engine/interface.h"
#include "model/tables/patcher.h"
#include "model/tables/rows.h"

struct IBuildSetting : Interface {
    virtual EBuildType BuildType() const = 0;
    virtual EStoreType StoreType() const = 0;
    virtual bool IfScenePreProcessBuild(std::string_view sceneName) const = 0;
};

/// Returns the shipped settings for a type of build.
std::shared_ptr<IBuildSetting> BuildSettingFor(EBuildType build);
