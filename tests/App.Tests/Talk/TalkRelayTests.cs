/*
 * Hands raw packets to NativeVosselSyncService and checks that unreadable ones neither throw nor
 * raise an event, while a good one after them arrives.
 */
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

public class TalkRelayTests
{
    [Fact]
    public void Frames_that_cannot_be_read_are_dropped()
    {
        var relay = new NativeVosselSyncService(null!);
        var received = new List<NativeVosselChatterLoudness>();
        relay.OnVosselChatterLoudnessReceived.Subscribe(received.Add);

        // A lone 0xFF is an unfinished varint, so it fails as a packet and, below, as an entry.
        relay.ReceiveRawData([0xFF]);
        relay.ReceiveRawData(Pack("vosState", ByteString.CopyFrom(0xFF)));
        relay.ReceiveRawData(Pack("other", ByteString.CopyFrom(0xFF)));
        // Cut to 32 bits, 2^32 + 100 is 100.
        relay.ReceiveRawData(Pack("vosLoudness", new VosselLoudnessData { PumloId = "ann", Percentage = (1L << 32) + 100 }.ToByteString()));

        Assert.Equal([new("ann", 100)], received);

        static byte[] Pack(string key, ByteString entry) => new Packet { DataMap = { [key] = entry } }.ToByteArray();
    }
}
