#include "missions/actions/given_things.h"

#include "items/container_actions.h"
#include "model/container.h"
#include "model/container_action.h"

void GiveItemsPostSa::Fill(TreeBuilder& tree, QuestEntity&, ContainerContext& containers,
                           ContainerActionContext& commands) {
    tree.Once("GiveItemsPostSa", [this, &containers, &commands] {
        for (const ItemVo& item : items) {
            AddItemToContainerData gift{.ObjectType = item.Type,
                                        .Count = item.Count,
                                        .ContainerUid = containers.inventoryEntity()->uid(),
                                        .Source = ItemToContainerSource::Mission};
            AddItemToContainerData later = gift;
            later.ContainerUid = containers.inboxEntity()->uid();
            gift.FailAction = [&commands, later] {
                ContainerActionExtensions::CreateAddItemInContainer(commands, later);
            };
            ContainerActionExtensions::CreateAddItemInContainer(commands, std::move(gift));
        }
    });
}
REGISTER_QUEST_NODE(GiveItemsPostSa)
