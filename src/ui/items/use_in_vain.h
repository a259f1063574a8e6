// Nothing is used up that would change nothing.
#pragma once

#include "engine/container/service.h"
#include "model/records/object_type.h"

class AttributeContext;
class IConsumableObjectsBase;
class IMissionGraphBase;
class IQuestNodeResolver;
class QuestContext;

class UseInVain {
public:
    /// Why the player leaves food, drink or medicine alone now; empty if it does him good, or his task asks for it.
    std::string Why(EObjectType type) const;

private:
    bool IsTask(EObjectType type) const;

    AttributeContext& attribute_ = Need();
    IConsumableObjectsBase& consumables_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IQuestNodeResolver& resolver_ = Need();
    QuestContext& quest_ = Need();
};
