#pragma once

/// While it lives, files of this process seem to lie on a disk of that kind: what such a disk
/// refuses, it refuses, too.
class OtherDisk {
public:
    enum class Kind {
        None,
        WindowsShare,  ///< who locks a file cannot write it
        Nfs,           ///< a lock needs a file that is open for writing
        Fat,           ///< no links, permissions or exact times
    };
    explicit OtherDisk(Kind kind);
    ~OtherDisk();
    OtherDisk(const OtherDisk&) = delete;
};
