/*
 * Queues requests to start or end buffs as new entities in the buff action context; the buffs
 * themselves change only when the command systems run.
 */
#pragma once

#include "model/buff_action.h"
#include "model/records/burning_buff.h"
#include "vitals/buff_model.h"

namespace BuffActionExtensions {

// The started buff keeps this very model, so give every buff its own.
inline void ApplyBuff(BuffActionContext& context, Uid target, std::shared_ptr<BuffModel> model) {
    context.CreateEntity().AddApplyBuff(target, std::move(model));
}
inline void RemoveBuff(BuffActionContext& context, Uid buff) { context.CreateEntity().AddRemoveBuff(buff); }
inline void ApplyBurningBuff(BuffActionContext& context, Uid target, const BurningBuff& buff) {
    context.CreateEntity().AddApplyBurningBuff(target, buff);
}

} // namespace BuffActionExtensions
