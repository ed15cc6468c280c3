#include "linkserver/robot/report_socket.h"

size_t ReportSocket::receive(Bytes bytes) {
    ByteReader in(bytes);
    if (left_ == 0) {
        const auto header = in.value<SESSION_FRAME_HEADER>();
        if (!in.ok())
            return 0;
        if (header.tag != tag_ || header.count > kMostRecords) {
            lost(-1);
            return bytes.size();
        }
        left_ = header.count;
    } else {
        const Bytes one = in.bytes(recordSize_);
        if (!in.ok())
            return 0;
        --left_;
        if (left_ == 0)
            SendReady(); // before the event: whoever waits inside it may need the next packet
        record(one);
        return recordSize_;
    }
    if (left_ == 0)
        SendReady();
    return sizeof(SESSION_FRAME_HEADER);
}
