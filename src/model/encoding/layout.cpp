/*
 * Finds the versions at which a record's layout changes, by walking through its fields and
 * whatever records, lists and optionals they contain.
 */
#include "model/encoding/layout.h"

static void Collect(const TypeInfo& type, std::set<uint32_t>& layouts) {
    if (type.kind == TypeKind::Optional || type.kind == TypeKind::List) return Collect(type.element(), layouts);
    if (type.kind != TypeKind::Record) return;
    for (const Field& field : type.fields().fields) {
        // Inserts two numbers, not a range. A missing mark gives 0, which is in the set anyway.
        layouts.insert({SinceOf(field), UntilOf(field)});
        Collect(field.type(), layouts);
    }
}

std::vector<Version> LayoutsOf(const TypeInfo& type) {
    std::set<uint32_t> layouts{0};
    Collect(type, layouts);
    std::vector<Version> versions;
    // The set runs upwards and each version goes to the front, so the newest ends up first.
    for (uint32_t layout : layouts) versions.insert(versions.begin(), VersionOf(layout));
    return versions;
}
