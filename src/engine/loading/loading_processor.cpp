/*
 * Runs steps in order, starting one only when the one before it has completed. `StartNext` starts
 * a step and hands it a callback; the callback leads to `Complete`, which counts the step and
 * calls `StartNext` again. All state is in a shared `Road`, to which the callbacks hold only weak
 * pointers, so a late callback does nothing once the processor is gone.
 */
#include "engine/loading/loading_processor.h"

#include "engine/log/log.h"

ILoadingProcessor& LoadingProcessor::AddProcess(std::unique_ptr<Process> process) {
    // The raw pointer stays valid as `steps` grows, since the vector moves only the owning
    // pointers.
    if (auto progressable = dynamic_cast<const IProgressable*>(process.get()))
        road_->progressables.push_back(progressable);
    road_->steps.push_back(std::move(process));
    return *this;
}

ILoadingProcessor& LoadingProcessor::OnFailure(std::function<void(const std::exception&)> failed) {
    road_->failed = std::move(failed);
    return *this;
}

void LoadingProcessor::DoProcess() {
    // Also throws when all steps have already been started.
    if (road_->started == road_->steps.size()) throw std::logic_error("[LoadingProcessor] There is no step to start");
    StartNext(road_);
}

// Takes the pointer by value, which keeps the `Road` alive if a step destroys the processor.
void LoadingProcessor::StartNext(std::shared_ptr<Road> road) {
    if (road->starting) return; // called within `Do`: the loop below goes on
    road->starting = true;
    // Equal counts mean that no step is pending. A step that completes within `Do` makes them
    // equal again, so the loop continues without recursion.
    while (!road->broken && road->completed == road->started && road->started < road->steps.size()) {
        size_t step = road->started++;
        try {
            road->steps[step]->Do([weak = std::weak_ptr(road), step] {
                if (auto road = weak.lock()) Complete(road, step);
            });
        } catch (const std::exception& error) {
            road->broken = true;
            if (road->failed) road->failed(error);
            else Log::Error("[LoadingProcessor] {0}", error.what());
        }
    }
    road->starting = false;
}

void LoadingProcessor::Complete(const std::shared_ptr<Road>& road, size_t step) {
    // After step 0 completes, `completed` is 1, so a second call with 0 is caught here.
    if (step < road->completed) {
        Log::Error("[LoadingProcessor] Step {0} completed twice", step + 1);
        return;
    }
    road->completed++;
    StartNext(road);
}

float LoadingProcessor::Progress() const {
    auto& all = road_->progressables;
    float sum = 0;
    for (const IProgressable* progressable : all) sum += progressable->Progress();
    return all.empty() ? 0 : sum / static_cast<float>(all.size());
}
