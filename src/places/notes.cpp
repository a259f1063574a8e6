#include "places/notes.h"

#include "engine/log/log.h"
#include "world/locale.h"

REGISTER_COMPONENT_AS(WorldNoteView, NoteView)
REGISTER_COMPONENT(NoteInQuestView)

std::string ANoteView::GetText(std::string_view lang) const {
    for (std::string_view wanted : {lang, Locale::Default})
        for (auto& value : localization)
            if (SameIgnoringCase(value.lang, wanted)) return value.text;
    Log::Error("[ANoteView] No text for lang {0}", lang);
    return "[no text]";
}
