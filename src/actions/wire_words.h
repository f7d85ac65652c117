#pragma once

#include "runtime/name.h"

/// What this program says to services that no standard tells it how to speak to. Whoever runs such
/// a service, or plays one in a test, finds the words here.
namespace vardex::WireWords {

/// Fields beside the picture, when the address of a web upload holds a login.
inline constexpr Name formUser{u"login"};
inline constexpr Name formPassword{u"password"};

// A gateway for SMS over a line: each command is followed by its argument, and answered with three
// digits and a text.
inline constexpr Name lineRecipient{u"TO "};
inline constexpr Name lineSender{u"FROM "};
inline constexpr Name lineText{u"TEXT "};
inline constexpr Name lineSubmit{u"SEND"};
inline constexpr Name lineQuit{u"QUIT"};

// SMS over the web: what stands in braces is filled in.
/// The paid gateway gets this as the form field "xml", and answers
/// <response><result><id>…</id></result></response>, or <error> in the place of <id>.
inline constexpr Name gatewayField{u"xml="};
inline constexpr Name gatewayRequest{
    u"<request><login>{login}</login><password>{password}</password><api>{api}</api>"
    u"<from>{sender}</from><to>{recipient}</to><text>{text}</text><unicode>{unicode}</unicode>"
    u"</request>"};
inline constexpr Name gatewayError{u"response/result/error"};
inline constexpr Name gatewayId{u"response/result/id"};

/// An operator's service gets this, and answers
/// <body><result><status><code>…</code></status></result></body>; a code that begins with 2 means
/// accepted, and so does an <id> or <number> in <accepted>. Beside them may stand a text in
/// <detail><code>, one in <code>, and <id> or <number> in <refused>. <fault> may stand for
/// <result>.
inline constexpr Name serviceRequest{
    u"<request><login>{login}</login><password>{password}</password><to>{recipient}</to>"
    u"<text>{text}</text></request>"};
inline constexpr Name serviceStatus{u"status/code"};
inline constexpr Name serviceAcceptedId{u"accepted/id"};
inline constexpr Name serviceAcceptedNumber{u"accepted/number"};
inline constexpr Name serviceDetail{u"detail/code"};
inline constexpr Name serviceCode{u"result/code"};
inline constexpr Name serviceFaultCode{u"fault/code"};
inline constexpr Name serviceRefusedId{u"refused/id"};
inline constexpr Name serviceRefusedNumber{u"refused/number"};

}  // namespace vardex::WireWords
