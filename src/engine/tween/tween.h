// Values that change over time. For scene objects there are shorthands in scene_tweens.h.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/ref.h"
#include "engine/time/frame_loop.h"
#include "engine/tween/ease.h"

/// A change on its way. It starts in the next frame and goes on until it has ended, is killed, or its target is gone;
/// this is only a handle, to be kept, copied or dropped. What is part of a sequence obeys the sequence alone.
/// Its callbacks may use its target, and what lives as long: none of them runs once that has gone.
class Tween {
public:
    Tween() = default; // none; it can be killed, completed and asked

    Tween& Ease(EaseFunction ease);
    /// Waits before it starts.
    Tween& Delay(float seconds);
    static constexpr int Forever = -1;
    /// Plays that often, each time from where it started. The parts of a sequence start from what they find.
    Tween& Loops(int count);
    /// Every second time backwards.
    Tween& BackAndForth(int count);
    /// Not slowed or stopped with the game's time.
    Tween& Unscaled();
    /// Not called for a tween that is killed.
    Tween& OnComplete(std::function<void()> callback);

    bool IsRunning() const;
    /// Seconds since it started, without the delay; 0 if it does not run.
    float Elapsed() const;
    /// Leaves the value where it is.
    void Kill();
    /// Jumps to the end at once.
    void Complete();
    /// Kills it when the subscription ends: for an owner that is no scene object.
    Subscription Hold() const;

private:
    friend class Tweens;
    friend class Sequence;
    struct Running;
    explicit Tween(std::shared_ptr<Running> running) : running_(std::move(running)) {}
    std::shared_ptr<Running> running_;
};

/// Tweens, pauses and calls, one after another or side by side. It has the targets of all its parts.
class Sequence : public Tween {
public:
    Sequence& Append(Tween tween);
    Sequence& Append(std::function<void()> call);
    /// Side by side with what was appended last.
    Sequence& Join(Tween tween);
    /// So many seconds after the sequence's start.
    Sequence& Insert(float at, Tween tween);
    Sequence& Insert(float at, std::function<void()> call);
    /// Nothing happens for a while.
    Sequence& Wait(float seconds);

private:
    friend class Tweens;
    explicit Sequence(std::shared_ptr<Running> running) : Tween(std::move(running)) {}
    Sequence& Put(double at, Tween tween);
    static Tween Call(std::function<void()> call);
};

// Between two values; `part` is 1 at the end, and may lie outside of 0 to 1 on the way.
template <class T>
T Blend(const T& from, const T& to, float part) {
    return part == 1 ? to : from + (to - from) * part;
}
int Blend(int from, int to, float part);
Color Blend(const Color& from, const Color& to, float part);
Quaternion Blend(const Quaternion& from, const Quaternion& to, float part); // the short way
/// Sign by sign; tags stay whole.
std::string Blend(const std::string& from, const std::string& to, float part);

class Tweens {
public:
    Tweens(FrameLoop& loop, const Clock& clock);

    // Each has a target, the object that it changes: it dies with that, and `KillAll` finds it.

    /// From what `get` finds when the tween's turn comes, to exactly `to`. `set` is called on every step.
    template <class T, class Get, class Set>
    Tween To(const Object& target, Get get, Set set, T to, float seconds) {
        return Start(target, seconds, [get, set, to]() -> Step {
            return [set, to, from = T(get())](float part) { set(Blend(from, to, part)); };
        });
    }

    /// The general form: `begin` is called when the tween's turn comes, what it returns on every step, with the part
    /// of the way that is done.
    using Step = std::function<void(float part)>;
    Tween Start(const Object& target, float seconds, std::function<Step()> begin);

    ::Sequence Sequence(const Object& target);

    void KillAll(const Object& target);
    void CompleteAll(const Object& target);

private:
    void Run();
    std::vector<std::shared_ptr<Tween::Running>> Of(const Object& target) const;

    const Clock& clock_;
    std::vector<std::shared_ptr<Tween::Running>> running_;
    Subscription subscription_;
};
