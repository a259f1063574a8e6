// Lifelong buffs. They are components of a character's body.
#pragma once

#include "engine/scene/component.h"

class AModelView;
class AttributeContext;
class BuffModel;

ENUM(EBuffType, Positive, Negative)

class APersistentBuff : public Component {
public:
    /// Creates the buff for the character that the body belongs to.
    virtual std::shared_ptr<BuffModel> CreateBuff(AttributeContext& attribute) = 0;
    DERIVED_FIELDS(APersistentBuff, Component, buffType, modelView)

protected:
    EBuffType buffType{};
    Ref<AModelView> modelView;
};
