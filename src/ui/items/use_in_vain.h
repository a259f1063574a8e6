// Stops the player from wasting food, drink and medicine.
#pragma once

#include "engine/container/service.h"
#include "model/records/object_type.h"

class AttributeContext;
struct IConsumableObjectsBase;
struct IMissionGraphBase;
struct IQuestNodeResolver;
class QuestContext;

class UseInVain {
public:
    /// The reason why using the item would be a waste. Empty if it helps the player or a quest asks for it.
    std::string Why(EObjectType type) const;

private:
    bool IsTask(EObjectType type) const;

    AttributeContext& attribute_ = Need();
    IConsumableObjectsBase& consumables_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IQuestNodeResolver& resolver_ = Need();
    QuestContext& quest_ = Need();
};
