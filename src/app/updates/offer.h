#pragma once

#include <optional>
#include <vector>

#include "app/updates/update_result.h"
#include "runtime/datetime.h"

namespace vardex {

/// One thing that an update replaces: the program with its resources, or a part of these.
struct UpdateComponent {
    String name;
    String version;
    DateTime date;
    String url;  ///< relative to the offer's own
    std::int64_t size = 0;
    ByteString sha256;
    bool isProgram = false;
    /// Where it goes, below the folder of the resources. An archive is unpacked into `folder`
    /// there.
    String file, folder;
    bool isArchive = false;
};

/// What a maker has signed: the newest version of everything.
struct Offer {
    struct Label {
        String language;  ///< one of Languages; empty: for all others
        String text;
    };
    /// Components that people know by one name.
    struct Group {
        std::vector<UpdateComponent> components;
        std::vector<Label> labels;
    };

    std::int64_t serial = 0;  ///< grows from one offer to the next
    std::vector<Group> groups;

    std::vector<UpdateComponent> components() const;

    /// No signed offer is longer.
    static constexpr int kMostBytes = 256 << 10;
};

/// The kind of processor that this program was built for, as `uname -m` names it.
String ownProcessor();

/// From the 64 bytes of a signature and the text that it signs. The keys are those of the makers;
/// nothing is read before one of them fits.
UpdateFault readOffer(const ByteString& bytes, const std::vector<ByteString>& keys, Offer& offer);

}  // namespace vardex
