// Things that block the way until the player pays with items or coins.
#pragma once

#include "engine/container/service.h"
#include "model/records/blockage_vo.h"
#include "world/indexed_view.h"
#include "world/interactable_view.h"

class GameContext;
struct ILinkedEntityRepository;
class ILocationViewHolder;

class BlockageView final : public InteractableView, public IIndexedView {
public:
    EBlockageType blockageType{};
    DERIVED_FIELDS(BlockageView, InteractableView, index_, blockageType)

    int Index() const override { return index_; }
    void Index(int index) override { index_ = index; }
    using InteractableView::SetColliders;
    /// Shows or hides the blockage. While it is hidden, it does not block the way.
    void Show(bool shown);

    void OnInteracted(GameEntity&) override {}
    void OnInvisible(GameEntity&) override { Show(false); }
    void OnInvisibleRemoved(GameEntity&) override { Show(true); }

private:
    int index_ = 0;
};

struct IBlockageFactory : Interface {
    virtual GameEntity& Create(const BlockageVo& blockageVo, BlockageView& view) = 0;
    /// Sets up a blockage from a save.
    virtual void InitExisting(GameEntity& entity, const BlockageVo& blockageVo, BlockageView& view) = 0;
};

class BlockageFactory final : public Implements<IBlockageFactory> {
public:
    GameEntity& Create(const BlockageVo& blockageVo, BlockageView& view) override;
    void InitExisting(GameEntity& entity, const BlockageVo& blockageVo, BlockageView& view) override;

private:
    GameContext& game_ = Need();
    ILinkedEntityRepository& linkedEntities_ = Need();
    ILocationViewHolder& location_ = Need();
};
