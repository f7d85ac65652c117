#include "support/unread_bytes.h"

#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdint>

namespace vardex {

int unreadBytes(int ownPort, int otherPort) {
    struct {
        nlmsghdr head;
        inet_diag_req_v2 body;
    } question{};
    question.head.nlmsg_len = sizeof question;
    question.head.nlmsg_type = SOCK_DIAG_BY_FAMILY;
    question.head.nlmsg_flags = NLM_F_REQUEST;
    question.body.sdiag_family = AF_INET;
    question.body.sdiag_protocol = IPPROTO_TCP;
    question.body.idiag_states = ~0U;
    inet_diag_sockid& id = question.body.id;
    id.idiag_sport = htons(static_cast<std::uint16_t>(ownPort));
    id.idiag_dport = htons(static_cast<std::uint16_t>(otherPort));
    id.idiag_src[0] = id.idiag_dst[0] = htonl(INADDR_LOOPBACK);
    id.idiag_cookie[0] = id.idiag_cookie[1] = INET_DIAG_NOCOOKIE;

    struct {
        nlmsghdr head;
        inet_diag_msg body;
        char attributes[1024];
    } answer{};
    const int system = socket(AF_NETLINK, SOCK_DGRAM | SOCK_CLOEXEC, NETLINK_SOCK_DIAG);
    const bool answered = send(system, &question, sizeof question, 0) > 0 &&
                          recv(system, &answer, sizeof answer, 0) > 0;
    close(system);
    const bool found = answered && answer.head.nlmsg_type == SOCK_DIAG_BY_FAMILY;
    return found ? static_cast<int>(answer.body.idiag_rqueue) : 0;
}

}  // namespace vardex
