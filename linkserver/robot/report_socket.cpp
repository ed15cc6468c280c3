#include "linkserver/robot/report_socket.h"

size_t ReportSocket::receive(Bytes bytes) {
    ByteReader in(bytes);
    size_t used = 0;
    if (left_ == 0) {
        const auto header = in.read<SESSION_FRAME_HEADER>();
        if (!in.ok())
            return 0;
        if (header.tag != tag_ || header.count > kMostRecords) {
            lost(-1);
            return bytes.size();
        }
        used = sizeof header;
        left_ = header.count;
    } else {
        const Bytes one = in.bytes(recordSize_);
        if (!in.ok())
            return 0;
        used = recordSize_;
        --left_;
        record(one);
    }
    if (left_ == 0 && isOpen()) // the event may have ended it
        SendReady();
    return used;
}
