// Which tool takes what from nature.
#pragma once

#include "model/tables/patcher.h"
#include "model/tables/rows.h"

struct ToolHarvestVo {
    EObjectType Tool{};
    std::vector<EObjectType> Resources;
    FIELDS(ToolHarvestVo, (Tool, Key()), Resources)
};

class IToolForHarvestBase : public IPatcher {
public:
    /// `None` for what needs no tool.
    virtual EObjectType GetToolTypeByResource(EObjectType resourceType) const = 0;
    /// An error for what is no tool.
    virtual const ToolHarvestVo& GetToolSettings(EObjectType toolType) const = 0;
    virtual bool IsTool(EObjectType type) const = 0;
};
