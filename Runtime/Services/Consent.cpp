#include "Runtime/Services/Consent.h"

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/ConsentService.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Services/Tracking.h"
#include "Runtime/Services/Trouble.h"

namespace vantorel {

namespace {

struct Gathering {
    enum class Is { Due, Running, Failed, Done } is = Is::Due;
    double triedAt = 0;  // on Clock::Real
} gathering;

// An answer of the form's, or `otherwise` where it has none.
template <class T>
T Answer(const std::function<T()>& question, T otherwise) {
    try {
        return question ? question() : otherwise;
    } catch (const std::exception&) {
        return otherwise;
    }
}

// The statistics go by the first of the purposes: to keep anything at all.
std::string Purposes() { return Answer<std::string>(ConsentService::I.Purposes, ""); }

std::string Allowed() {
    return Format("ads {0}, analytics {1}", Consent::CanRequestAds() ? "allowed" : "not allowed",
                  Consent::AnalyticsAllowed() ? "on" : "off");
}

std::string Because(const std::string& trouble) { return trouble.empty() ? "" : " (form: " + trouble + ")"; }

void Apply() {
    Consent::PrivacyChoices = Answer(ConsentService::I.PrivacyOptionsRequired, false);
    Telemetry::ApplyConsent();
    Tracking::Ask(Consent::CanRequestAds(), Ads::Start);
}

Task<void> AskPlayer() {
    const std::string trouble = co_await Trouble(ConsentService::I.Gather);
    gathering.is = trouble.empty() ? Gathering::Is::Done : Gathering::Is::Failed;
    static constexpr const char* NAMES[] = {"Unknown", "NotRequired", "Required", "Obtained"};
    const bool choices = Answer(ConsentService::I.PrivacyOptionsRequired, false);
    Log::Info(Format("[consent] {0}; {1}, privacy choices {2}{3}", NAMES[static_cast<int>(Consent::Status())],
                     Allowed(), choices ? "offered" : "not needed", Because(trouble)));
    Apply();
}

Task<void> ShowOptions() {
    const std::string trouble = co_await Trouble(ConsentService::I.ShowPrivacyOptions);
    Log::Info("[consent] privacy choices closed" + Because(trouble) + "; " + Allowed());
    Apply();
}

}  // namespace

void Consent::Gather() {
    if (gathering.is == Gathering::Is::Running || gathering.is == Gathering::Is::Done) return;
    if (!ConsentService::I.Gather) {
        gathering.is = Gathering::Is::Done;
        return Apply();
    }
    gathering = {.is = Gathering::Is::Running, .triedAt = Clock::Real()};
    AskPlayer().Drop();
}

void Consent::Retry() {
    if (gathering.is == Gathering::Is::Failed && Clock::Real() >= gathering.triedAt + RETRY) Gather();
}

Consent::State Consent::Status() {
    const std::string status = Answer<std::string>(ConsentService::I.Status, "unknown");
    if (status == "not_required" || !ConsentService::I.Status) return State::NotRequired;
    if (status == "required") return State::Required;
    return status == "obtained" ? State::Obtained : State::Unknown;
}

// Whoever brings ads brings the form, too.
bool Consent::CanRequestAds() { return Answer(ConsentService::I.CanRequestAds, false); }

bool Consent::AnalyticsAllowed() {
    const State status = Status();
    return status == State::NotRequired || (status == State::Obtained && Purposes().starts_with('1'));
}

void Consent::ShowPrivacyOptions() {
    if (ConsentService::I.ShowPrivacyOptions) ShowOptions().Drop();
}

void Consent::ResetStatics() {
    gathering = {};
    PrivacyChoices = false;
}

}  // namespace vantorel
