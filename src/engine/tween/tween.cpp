/*
 * Plays values, sequences and calls over time. Handles share one `Running`, into which the setters
 * write directly. Once per frame `Run` adds the frame's time and calls `GoTo`, which detects the
 * end. `Show` turns the time into a pass and a part of it, and `ShowPart` gives the eased part to
 * the step function or, in a sequence, turns it into a time for the parts, which go through `GoTo`
 * in turn. Callbacks may add, kill or complete tweens on the way, so the state is checked again
 * after them.
 */
#include "engine/tween/tween.h"

struct Tween::Running {
    // The settings of the tween.
    std::function<Tweens::Step()> begin; // empty for a sequence
    double duration = 0, delay = 0;
    int loops = 1;
    bool backAndForth = false, unscaled = false;
    EaseFunction ease = Ease::Linear;
    std::function<void()> onComplete;
    int64_t target = 0; // 0 for a call in a sequence
    LifeHolder targetLife;

    // For sequences.
    struct Part {
        double at;
        std::shared_ptr<Running> tween;
    };
    std::vector<Part> parts; // sorted by time
    double lastAppended = 0;
    // Does not own the sequence, which already owns its parts. The destructor clears it, because
    // `Killed` would otherwise follow it to a sequence that is gone.
    Running* sequence = nullptr; // the sequence that it belongs to

    // The progress of the tween.
    enum class State { Going, Ending, Over } state = State::Going;
    int64_t startedIn = 0; // number of the frame
    double time = 0;
    int pass = 0;
    Tweens::Step step; // empty until the tween starts
    double shown = -1; // for a sequence: how far its parts have been played in this pass

    ~Running() {
        for (Part& part : parts) { // ends the parts, as other code may still hold their handles
            part.tween->sequence = nullptr;
            part.tween->state = State::Over;
        }
    }

    // The delay counts once, before the first pass: a delay of 0.5 s and 3 passes of 2 s make 6.5
    // s.
    double Length() const { return loops < 0 ? std::numeric_limits<double>::infinity() : delay + duration * loops; }
    bool Killed() const { return state == State::Over || (sequence && sequence->Killed()); }
    bool Has(int64_t object) const {
        return target == object || std::ranges::any_of(parts, [&](auto& part) { return part.tween->Has(object); });
    }
    // One lost target ends the whole sequence. A call has target 0, so it cannot be lost.
    bool TargetIsGone() const {
        return (target && !targetLife.Alive()) ||
               std::ranges::any_of(parts, [](auto& part) { return part.tween->TargetIsGone(); });
    }

    void GoTo(double now) {
        constexpr double hair = 1e-4; // a tolerance, so that a hundred frames of 0.01 s make a second
        if (state != State::Going) return;
        if (now < Length() - hair) return Show(now);
        // While the last step is shown the tween is no longer `Going`, so a callback that
        // completes it again has no effect.
        state = State::Ending;
        Show(Length());
        if (Killed()) return;
        state = State::Over;
        if (onComplete) onComplete();
    }
    void Complete() {
        if (state != State::Going || sequence) return;
        if (TargetIsGone()) return Kill();
        // Gives an endless tween a length that closes with the current pass: in pass 2, `loops`
        // becomes 3.
        if (loops < 0) loops = pass + 1;
        GoTo(Length());
    }
    void Kill() {
        if (!sequence) state = State::Over;
    }

private:
    // True once it has been shown: a single tween then has a step, a sequence or a call has left
    // the -1 in `shown`.
    bool TurnHasCome() const { return step || shown >= 0; }

    void Show(double now) {
        time = now;
        // Nothing begins during the delay. A tween that has begun goes on even so, as a sequence
        // running backwards must bring it back to its start.
        if (now < delay && !TurnHasCome()) return;
        // The upper limit keeps the cast to int in range. Without a duration a pass is always
        // complete, so the tween shows its end at once.
        double passes = duration > 0 ? std::clamp((now - delay) / duration, 0., 1e9) : pass + 1;
        int current = static_cast<int>(passes);
        // At the end of 2 passes `passes` is 2. Holding the pass at 1 makes the part 1, where a
        // third pass would begin at 0.
        if (loops >= 0) current = std::min(current, loops - 1);
        // Finishes the pass under way first, so a long frame loses neither its end value nor its
        // calls. Passes that lie wholly within the frame are not played.
        if (current > pass) {
            ShowPart(1);
            if (Killed()) return;
            if (!backAndForth) Rewind();
        }
        pass = current;
        ShowPart(static_cast<float>(std::min(passes - pass, 1.)));
    }
    void ShowPart(float part) {
        // Odd passes are mirrored before the easing, so the way back follows the same curve. The
        // easing is left out at 0 and 1, which keeps both ends exact.
        if (backAndForth && pass % 2) part = 1 - part;
        if (part > 0 && part < 1) part = ease(part);
        if (begin) {
            if (!step) step = begin();
            step(part);
        } else {
            ShowParts(part == 1 ? duration : duration * part);
        }
    }
    void ShowParts(double now) {
        bool forward = now >= shown;
        shown = std::max(now, 0.);
        if (forward) {
            // Parts that are already over return from `GoTo` at once. `Killed` is asked before
            // each part, as a call may have killed the sequence.
            for (size_t i = 0; i < parts.size() && parts[i].at <= now && !Killed(); i++)
                parts[i].tween->GoTo(now - parts[i].at);
        } else {
            // Goes from the last part to the first, so that an earlier part that changes the same
            // value has the final word on the way back.
            for (size_t i = parts.size(); i-- > 0 && !Killed();) {
                Running& tween = *parts[i].tween;
                if (!tween.TurnHasCome() || now - parts[i].at >= tween.Length()) continue;
                // Lets the next forward pass play the part again. `Show` is used instead of
                // `GoTo`, as going backwards must not call `onComplete`.
                tween.state = State::Going;
                tween.Show(std::max(now - parts[i].at, 0.));
            }
        }
    }
    // Makes the parts call `begin` again and so read the current values. The tween's own step
    // stays, which is why a single tween repeats from its first start.
    void Rewind() {
        shown = -1;
        for (Part& part : parts) {
            part.tween->Rewind();
            part.tween->state = State::Going;
            part.tween->step = nullptr;
            part.tween->pass = 0;
        }
    }
};

// --- one tween ---

Tween& Tween::Ease(EaseFunction ease) {
    running_->ease = ease;
    return *this;
}
Tween& Tween::Delay(float seconds) {
    running_->delay = seconds;
    return *this;
}
Tween& Tween::Loops(int count) {
    running_->loops = count;
    return *this;
}
Tween& Tween::BackAndForth(int count) {
    running_->backAndForth = true;
    return Loops(count);
}
Tween& Tween::Unscaled() {
    running_->unscaled = true;
    return *this;
}
Tween& Tween::OnComplete(std::function<void()> callback) {
    running_->onComplete = std::move(callback);
    return *this;
}

bool Tween::IsRunning() const { return running_ && !running_->Killed() && !running_->TargetIsGone(); }
float Tween::Elapsed() const {
    return IsRunning() ? static_cast<float>(std::max(running_->time - running_->delay, 0.)) : 0;
}
void Tween::Kill() {
    if (running_) running_->Kill();
}
void Tween::Complete() {
    if (auto running = running_) running->Complete(); // a copy, as a callback may assign another tween to this object
}
Subscription Tween::Hold() const {
    // The result has to be kept, as dropping it kills the tween at once.
    return Subscription([tween = *this]() mutable { tween.Kill(); });
}

// --- sequences ---

Sequence& Sequence::Put(double at, Tween tween) {
    Running &self = *running_, &part = *tween.running_;
    if (part.loops < 0) throw std::logic_error("[Sequence] An endless tween cannot be part of a sequence");
    part.sequence = &self;
    // Places a part behind others with the same time, so these play in the order in which they
    // were added.
    auto later =
        std::upper_bound(self.parts.begin(), self.parts.end(), at, [](double t, auto& other) { return t < other.at; });
    self.parts.insert(later, {at, tween.running_});
    // The length is read only here, so the delay and loops of a part must be set before it is
    // added.
    self.duration = std::max(self.duration, at + part.Length());
    return *this;
}

Tween Sequence::Call(std::function<void()> call) {
    // Has neither steps nor a length, so the first `GoTo` already reaches the end and makes the
    // call through `onComplete`.
    Tween tween(std::make_shared<Running>());
    return tween.OnComplete(std::move(call));
}

// Remembers the start before `Put` lengthens the sequence, so that `Join` finds where this part
// starts and not where it ends.
Sequence& Sequence::Append(Tween tween) { return Put(running_->lastAppended = running_->duration, std::move(tween)); }
Sequence& Sequence::Append(std::function<void()> call) { return Append(Call(std::move(call))); }
Sequence& Sequence::Join(Tween tween) { return Put(running_->lastAppended, std::move(tween)); }
Sequence& Sequence::Insert(float at, Tween tween) { return Put(at, std::move(tween)); }
Sequence& Sequence::Insert(float at, std::function<void()> call) { return Put(at, Call(std::move(call))); }
Sequence& Sequence::Wait(float seconds) {
    running_->duration += seconds;
    return *this;
}

// --- all tweens ---

Tweens::Tweens(FrameLoop& loop, const Clock& clock)
    : clock_(clock), subscription_(loop.On(EPhase::Tweens, [this] { Run(); })) {}

Tween Tweens::Start(const Object& target, float seconds, std::function<Step()> begin) {
    auto running = std::make_shared<Tween::Running>();
    running->target = target.InstanceId();
    running->targetLife = LifeHolder(&target);
    running->duration = std::max(seconds, 0.f);
    running->begin = std::move(begin);
    running->startedIn = clock_.FrameCount();
    running_.push_back(running);
    return Tween(running);
}

Sequence Tweens::Sequence(const Object& target) { return ::Sequence(Start(target, 0, nullptr).running_); }

void Tweens::Run() {
    // The count is taken beforehand, so tweens added by callbacks wait for the next frame.
    for (size_t i = 0, count = running_.size(); i < count; i++) {
        auto tween = running_[i]; // a copy, as callbacks may add tweens to the list
        if (tween->sequence || tween->startedIn == clock_.FrameCount()) continue;
        bool over = tween->TargetIsGone();
        if (!over)
            FrameLoop::Guarded([&] {
                over = true; // ends the tween if it throws, as it would throw again in every frame
                tween->GoTo(tween->time + (tween->unscaled ? clock_.UnscaledDeltaTime() : clock_.DeltaTime()));
                over = false;
            });
        if (over) tween->Kill();
    }
    std::erase_if(running_,
                  [](auto& tween) { return tween->sequence || tween->state != Tween::Running::State::Going; });
}

// Returns a copy of the pointers, as completing a tween may run callbacks that add to `running_`.
// Parts are left out, because `Has` finds them through their sequence.
std::vector<std::shared_ptr<Tween::Running>> Tweens::Of(const Object& target) const {
    std::vector<std::shared_ptr<Tween::Running>> found;
    for (auto& tween : running_)
        if (!tween->sequence && tween->Has(target.InstanceId())) found.push_back(tween);
    return found;
}

void Tweens::KillAll(const Object& target) {
    for (auto& tween : Of(target)) tween->Kill();
}

void Tweens::CompleteAll(const Object& target) {
    for (auto& tween : Of(target)) tween->Complete();
}

// --- blending ---

int Blend(int from, int to, float part) {
    // The end is returned as it is, because a float cannot hold every int: 16777217 would become
    // 16777216.
    return part == 1 ? to : from + RoundToInt(static_cast<float>(to - from) * part);
}

Color Blend(const Color& from, const Color& to, float part) {
    return {Blend(from.r, to.r, part), Blend(from.g, to.g, part), Blend(from.b, to.b, part), Blend(from.a, to.a, part)};
}

Quaternion Blend(const Quaternion& from, const Quaternion& to, float part) {
    return part == 1 ? to : Slerp(from, to, part);
}

namespace {

/// Cuts a text after `signs` characters, and subtracts the characters before the cut from `signs`. Tags that are open
/// at the cut are closed before it and opened again after it.
std::pair<std::string, std::string> Cut(std::string_view text, size_t& signs) {
    std::vector<std::string_view> open;
    size_t at = 0;
    while (at < text.size()) {
        size_t tagEnd = text[at] == '<' ? text.find('>', at) : std::string_view::npos;
        if (tagEnd != std::string_view::npos) {
            std::string_view tag = text.substr(at, tagEnd + 1 - at);
            // A closing tag closes the innermost open one without comparing names, so tags have to
            // be properly nested.
            if (!tag.starts_with("</")) open.push_back(tag);
            else if (!open.empty()) open.pop_back();
            at = tagEnd + 1;
            continue;
        }
        if (signs == 0) break;
        signs--;
        do at++;
        while (at < text.size() && (text[at] & 0xC0) == 0x80); // the rest of a UTF-8 character
    }
    std::pair<std::string, std::string> halves(text.substr(0, at), "");
    // Closes the innermost tag first, by its name up to `=` or `>`: `<color=#F00>` gives
    // `</color>`.
    for (auto tag = open.rbegin(); tag != open.rend(); ++tag)
        halves.first += "</" + std::string(tag->substr(1, tag->find_first_of("=>") - 1)) + ">";
    for (std::string_view tag : open) halves.second += tag;
    halves.second += text.substr(at);
    return halves;
}

} // namespace

std::string Blend(const std::string& from, const std::string& to, float part) {
    if (part == 1) return to;
    size_t left = to.size();
    // Asks for at least as many characters as there can be, so what is taken off `left` is the
    // number of characters without tags.
    Cut(to, left);
    // An eased part may lie outside 0 to 1, and a negative count would become a huge `size_t`.
    size_t shown = static_cast<size_t>(std::lround(Clamp01(part) * static_cast<float>(to.size() - left)));
    size_t passed = shown;
    return Cut(to, shown).first + Cut(from, passed).second;
}
