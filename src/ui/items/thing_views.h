// Small views of items that may not exist: ingredients, prices, weapon values.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/windows/view_collections.h"
#include "model/records/items.h"

struct IIconsDatabase;

/// "<size=25><color=#FF0000>3</color></size>".
std::string ColoredNumber(int number, const Color& color, int size);

/// A cell with an item of some type.
class ContainerItemView : public UiView {
public:
    Ref<Image> BackgroundImage, ImageSelect, ImageIcon;
    Ref<Text> TextCount;
    EObjectType ObjectType{};

    void SetObjectType(EObjectType type);
    virtual void SetSelect(bool selected) { ImageSelect->GetObject().SetActive(selected); }
    DERIVED_FIELDS(ContainerItemView, UiView, (BackgroundImage, Part()), (ImageSelect, Part()), (ImageIcon, Part()),
                   (TextCount, Part()))

private:
    Needed<IIconsDatabase> icons_{this};
};
class CollectionContainerItem final : public UiListCollection<ContainerItemView> {};

/// How much of a resource the player has, and how much is needed.
class FractionResourceItemView final : public UiView {
public:
    Ref<Text> textCount;
    Ref<Image> imageIcon;
    Color hasRequiredResources, noRequiredResources;
    EObjectType ObjectType{};

    void SetObjectType(EObjectType type);
    void SetCount(int available, int required);
    void DisableView();
    DERIVED_FIELDS(FractionResourceItemView, UiView, (textCount, Part()), (imageIcon, Part()), hasRequiredResources,
                   noRequiredResources)

private:
    Needed<IIconsDatabase> icons_{this};
};

/// A row of ingredients has as many cells as the longest recipe needs. The unused cells are locked.
class LockedImageView final : public UiView {
public:
    Ref<Image> iconLocked;
    void SetLocked(bool locked) { iconLocked->GetObject().SetActive(locked); }
    DERIVED_FIELDS(LockedImageView, UiView, (iconLocked, Near()))
};

/// An item's quality in stars, out of the stars that it can get.
class ItemStarsView final : public UiView {
public:
    std::vector<Ref<Image>> stars;
    Color activeColor, inactiveColor;
    void SetStars(int current, int max);
    DERIVED_FIELDS(ItemStarsView, UiView, (stars, Near()), activeColor, inactiveColor)
};
