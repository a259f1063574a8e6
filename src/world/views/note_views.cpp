/*
 * Registers the note views and finds a note's text by exact language; a missing language is logged
 * and gives a placeholder.
 */
#include "world/views/note_views.h"

#include "engine/log/log.h"

REGISTER_COMPONENT_AS(WorldNoteView, NoteView)
REGISTER_COMPONENT(NoteInQuestView)

std::string ANoteView::GetText(std::string_view lang) const {
    for (auto& value : localization)
        if (value.lang == lang) return value.text;
    Log::Error("[ANoteView] No text for lang {0}", lang);
    return "[no text]";
}
