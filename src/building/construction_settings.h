// What can be built, and what it supports.
#pragma once

#include "engine/interface.h"
#include "engine/render/material.h"
#include "model/records/constructions_map.h"
#include "model/tables/patcher.h"
#include "model/tables/rows.h"

/// The sort of a construction, which decides where it fits and what supports it. `None` means furniture.
FLAGS(ESectionType, None = 1, Floor = 2, Wall = 4, Pillar = 8, Stairs = 16)
ENUM(EConstructionType, Structure, Furniture)

struct ConstructionSettingVo {
    EObjectType type{};
    int health = 0;
    ESectionType sectionType = ESectionType::None;
    ESectionType supportType = ESectionType::None; // the sections that it can support
    EConstructionType constructionType{};
    FIELDS(ConstructionSettingVo, (type, Key()), health, sectionType, supportType, constructionType)
};

struct IConstructionsBase : Interface {
    /// Materials of the preview: for places where the construction can stand, and where it cannot.
    virtual const Material& PreviewSuccess() const = 0;
    virtual const Material& PreviewFail() const = 0;
    /// Throws if the type cannot be built.
    virtual const ConstructionSettingVo& Get(EObjectType type) const = 0;
};

/// A button of the fast-building panel, with the constructions that it offers.
struct PrimitiveStructureVo {
    EPrimitiveStructureType structureType{};
    EStationType stationType = EStationType::None;
    std::vector<EObjectType> outcomeItems;
    FIELDS(PrimitiveStructureVo, (structureType, Key()), stationType, outcomeItems)
};

struct IFastBuildingBase : Interface {
    virtual const std::vector<PrimitiveStructureVo>& PrimitiveStructures() const = 0;
};
