#pragma once

#include "runtime/text.h"

/// Taking paths apart and putting them together, and where the program's own files are.
/// The separator is "/".
namespace vardex {

namespace PathTools {

/// Up to and including the last separator; empty when there is none.
String folderOf(const String& path);
/// Behind the last separator.
String fileNameOf(const String& path);
/// Behind the last dot of the file name, without the dot.
String extensionOf(const String& path);
enum class Folder { Keep, Drop };
String removeExtension(const String& path, Folder folder);
/// The folder above, without a separator at its end.
String parentFolder(const String& path);
String removeTrailingSeparator(const String& path);
/// Exactly one separator between the parts and none at the end; empty when either part is.
String join(const String& folder, const String& name);

/// Makes any text usable as one file name: what could end, hide or leave a folder becomes "%XX".
/// At most 255 bytes; only a text cut there does not come back from decodeFileName.
String encodeFileName(const String& text);
String decodeFileName(const String& name);

/// True when the path, links resolved, lies inside the folder. Both must exist.
bool isInside(const String& path, const String& folder);

}  // namespace PathTools

namespace Paths {

/// Everything that the program writes: settings, log, archive, templates, web files.
/// The given folder (made absolute), else the user's data folder. Created when missing.
void setData(const String& folder);
String data();
/// The files that ship with the program.
String resources();
/// A file of the data folder, else the shipped one of that name; for reading.
String find(const String& name);
/// A file of the data folder, for writing.
String inData(const String& name);
/// The path as it is; but for a file that came with an earlier version, and went with it, the one
/// that came with this version.
String ofThisVersion(const String& path);
/// Files for the browser; ends with "/".
String web();
/// Shipped and local tables: camera probes, models, operators.
String tables(const String& name);
/// A folder for temporary files that only this process and user can enter.
String temporary();
/// The running program's own file.
String program();

}  // namespace Paths

}  // namespace vardex
