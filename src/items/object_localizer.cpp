/*
 * Indexes the text table by object type once, at construction, and picks the value for the
 * player's language at each lookup, falling back to another language or to placeholders.
 */
#include "items/object_localizer.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "world/locale.h"

namespace {

struct ObjectLocalizer final : Implements<IObjectLocalizer> {
    ObjectLocalizer(IObjectsLocalizationBase& texts, const IDevice& device) : locale_(device) {
        // Stores pointers into the table, which must therefore outlive this service and keep its
        // rows in place.
        for (const ObjectLocalization& text : texts.GetValues()) texts_[text.id] = &text;
    }
    const ObjectLocalizationValue& GetLocalization(EObjectType type) const override {
        // Static, because the method returns a reference that must stay valid after the call.
        static const ObjectLocalizationValue none = ObjectLocalizationValue::Null();
        auto found = texts_.find(type);
        if (found == texts_.end()) return none;
        auto& values = found->second->values;
        if (auto value = locale_.FindByLang(values, &ObjectLocalizationValue::lang)) return *value;
        Log::Error("[ObjectsLocalizationBase] No default localization {0}", type);
        // A row without a fitting language still shows its first text; only an empty row gives the
        // placeholders.
        return values.empty() ? none : values.front();
    }

    Locale locale_;
    std::map<EObjectType, const ObjectLocalization*> texts_;
};
REGISTER_MATCH_SERVICE(ObjectLocalizer)

} // namespace
