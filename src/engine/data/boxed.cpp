/*
 * Uses Json as the common form from which boxed values become numbers or texts.
 */
#include "engine/data/boxed.h"

bool Boxed::Widens(const TypeInfo& to) const {
    bool isInt = type_->kind == TypeKind::Int;
    if (to.kind == TypeKind::Float) return isInt || (type_->kind == TypeKind::Float && type_->size < to.size);
    // Only a strictly larger type passes, and a negative number must never reach an unsigned one.
    return isInt && type_->size < to.size && (to.isSigned || !type_->isSigned);
}

double Boxed::Number() const { return ToJson(value_.get(), *type_).AsDouble(); }

std::string ToText(const Boxed& boxed) {
    Json json = boxed.IsEmpty() ? Json("") : ToJson(boxed.Value(), *boxed.Type());
    return json.IsText() ? json.AsText() : json.Dump();
}
