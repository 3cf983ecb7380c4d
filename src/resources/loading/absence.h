// `Absence`: why a download doesn't come, and when it is worth another try.
//
//     absence_.note(result);                                // it has failed
//     if (absence_.may_end() && absence_.is_due()) ...      // ask again
//
// What a lost connection keeps away may be there at any moment, and so may what a hotel hides
// behind its login page. That the servers themselves lack a file is usually over in a moment too,
// as when a release is on its way to them. But it can be a mistake that stays: after a while that
// file counts as missing. Main thread.
#pragma once

namespace client {

struct DownResInfo;

class Absence {
public:
    void note(const DownResInfo& failed);

    bool may_end() const { return reason_ != Reason::kNone; }  // by itself
    bool was_refused() const;                                  // an answer came, but not the file
    double refused_for() const;                                // seconds, by the servers themselves
    bool is_missing() const;

    bool is_news() const { return !may_end() || tries_ == 1; }
    bool was_just_noted() const;
    bool is_due() const;  // after rests of 1, 2, 4 ... seconds, or 8, 16 ... if it was refused

private:
    enum class Reason { kNone, kCutOff, kLoginPage, kRefused };

    Reason reason_ = Reason::kNone;
    int tries_ = 0;                // that failed for this reason
    double first_ = 0, last_ = 0;  // when they did
};

}  // namespace client
