#pragma once

#include "model/tables/patcher.h"
#include "model/tables/rows.h"

struct ToolHarvestVo {
    EObjectType Tool{};
    std::vector<EObjectType> Resources;
    FIELDS(ToolHarvestVo, (Tool, Key()), Resources)
};

struct IToolForHarvestBase : IPatcher {
    /// Returns `None` if no tool is needed.
    virtual EObjectType GetToolTypeByResource(EObjectType resourceType) const = 0;
    /// Throws if the type is not a tool.
    virtual const ToolHarvestVo& GetToolSettings(EObjectType toolType) const = 0;
    virtual bool IsTool(EObjectType type) const = 0;
};
