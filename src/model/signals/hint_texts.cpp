/*
 * Looks up the message and button text for a kind of hint in a table that is built once, on the
 * first call.
 */
#include "model/signals/hint_texts.h"

const HintTexts& HintTexts::GetTexts(EHintType type) {
    static const std::map<EHintType, HintTexts> texts{
        {EHintType::InventoryExpand, {"Expand your inventory?", "EXPAND"}},
        {EHintType::AddRequiredTool, {"Get FREE \n{0}", "ADD"}},
        {EHintType::EquipWeapon, {"Get FREE \n{0}", "EQUIP"}},
        {EHintType::RestoreThirst, {"Restore thirst?", "RESTORE"}},
        {EHintType::RestoreHunger, {"Restore hunger?", "RESTORE"}},
        {EHintType::TakeFromInbox, {"{0}:\nstill in your inbox", "TAKE"}},
    };
    // Throws `std::out_of_range` for a type without a row above, so a new kind of hint that is
    // looked up here needs one.
    return texts.at(type);
}
