#pragma once

namespace vardex {

/// How many bytes wait to be read at the end of a loopback connection that has these ports; 0 when
/// there is no such connection.
int unreadBytes(int ownPort, int otherPort);

}  // namespace vardex
