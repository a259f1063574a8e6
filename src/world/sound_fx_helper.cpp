#include "world/sound_fx_helper.h"

#include "engine/container/named_services.h"

void FxHelper::Init(std::vector<Ref<ParticleSystem>> particles, std::vector<Ref<SceneObject>> objects,
                    std::vector<Ref<AudioSource>> audioSources) {
    particles_ = std::move(particles);
    objects_ = std::move(objects);
    audioSources_ = std::move(audioSources);
    isInitialized_ = true;
}

void FxHelper::SetInProcess(bool isOn) {
    for (auto& object : objects_)
        if (object) object->SetActive(isOn);
    for (auto& smoke : particles_) {
        if (smoke && isOn) smoke->Play();
        else if (smoke) smoke->Stop();
    }
    for (auto& sound : audioSources_) {
        if (sound && isOn) sound->Play();
        else if (sound) sound->Stop();
    }
}

REGISTER_SERVICE(FxHelper)
