/*
 * Hands the listed items to the player one call at a time, in list order, with the mission as
 * source; an empty list gives nothing.
 */
#include "missions/actions/given_things.h"

#include "items/container_actions.h"
#include "model/container.h"
#include "model/container_action.h"

void GiveItemsPostSa::Run(QuestEntity&, ContainerContext& containers, ContainerActionContext& commands) {
    for (const ItemVo& item : items)
        ContainerActionExtensions::GiveToPlayer(commands, containers, item, ItemToContainerSource::Mission);
}
REGISTER_QUEST_NODE(GiveItemsPostSa)
