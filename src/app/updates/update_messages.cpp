#include "app/updates/update_messages.h"

#include "texts/amounts.h"
#include "texts/program_name.h"
#include "texts/updates.h"

namespace vardex {

namespace T = UpdateTexts;

namespace {

String shown(const String& text) {
    constexpr qsizetype kLongest = 200;
    return text.left(kLongest);
}

String faultText(UpdateFault fault) {
    switch (fault) {
        case UpdateFault::None:
            break;
        case UpdateFault::NoAnswer:
            return T::noAnswer;
        case UpdateFault::NotSigned:
            return T::notSigned;
        case UpdateFault::Unreadable:
            return T::unreadable;
        case UpdateFault::OtherProcessor:
            return T::otherProcessor;
        case UpdateFault::OldOffer:
            return T::oldOffer;
        case UpdateFault::UnsafeNames:
            return T::unsafeNames;
        case UpdateFault::NoFile:
            return T::noFile;
        case UpdateFault::WrongFile:
            return T::wrongFile;
        case UpdateFault::BadArchive:
            return T::badArchive;
        case UpdateFault::Disk:
            return T::disk;
        case UpdateFault::DoesNotRun:
            return T::doesNotRun;
        case UpdateFault::Busy:
            return T::busy;
    }
    return {};
}

}  // namespace

String updateNotice(const UpdateState& state, bool canInstall) {
    String what = T::parts(shown(state.summary));
    if (state.summary == u"."_s) what = T::someParts;
    if (state.hasProgram()) what = programName() + u' ' + shown(state.summary);
    const String size = state.totalBytes > 0
                            ? sizeText(static_cast<std::uint64_t>(state.totalBytes))
                            : String(T::unknownSize);
    const String notice = T::notice(what, dayText(state.date), size);
    return canInstall ? notice : notice + u"\n\n"_s + T::cannotInstall;
}

String resultMessage(const UpdateResult& result, const UpdateState& state) {
    using Kind = UpdateResult::Kind;
    switch (result.kind) {
        case Kind::Cancelled:
        case Kind::Available:
            break;
        case Kind::CannotInstall:
            return updateNotice(state, false);
        case Kind::CheckFailed:
        case Kind::InstallFailed:
            return T::failed(faultText(result.fault));
        case Kind::NothingOffered:
            return T::nothingOffered;
        case Kind::Newest:
            return T::newest;
        case Kind::Installed:
            return T::installed;
    }
    return {};
}

}  // namespace vardex
