/*
 * Finds the marked fields of the injected views by reflection and makes a click on the control
 * behind such a field play a sound.
 */
#include "engine/audio/ui_sounds.h"

#include "engine/canvas/controls.h"

void VzAudioUiPlayables::Initialize() {
    for (IVzUiSoundPlayable* playable : playables_) {
        auto& view = dynamic_cast<Component&>(*playable);
        const ComponentType& type = *ComponentType::Of(view);
        for (const Field& field : type.fields().fields) {
            if (!(field.marks & UiSoundMark)) continue;
            auto reference = static_cast<const RefInfo*>(field.type().extra);
            // The cast to `const void*` gives the start of the whole object, whatever base `view`
            // refers to.
            SceneObject* object = reference ? reference->object(field.In(dynamic_cast<const void*>(&view))) : nullptr;
            if (!object || !object->Get<Control>())
                throw std::invalid_argument(
                    "Ui sound attribute can be applied only to UI.Button, UI.Toggle, sound playable: " +
                    std::string(type.name));
            clicks_ += PointerEvents::Of(*object).click.Add([this](PointerEvent&) { audio_.PlayUi("Click", 1); });
        }
    }
}
