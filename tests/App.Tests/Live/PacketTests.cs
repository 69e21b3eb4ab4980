/*
 * Pins the format of motion packets from the sending and the receiving side. Builders collect
 * samples, Build turns them into protobuf messages, SarnetUtil wraps a message into a versioned
 * packet and unwraps it again, and consumers hand out what has arrived. Some tests compare built
 * bytes with hex strings, others feed messages or bytes to the reading side, and one sends many
 * values along the whole path. Building and reading change the state of builders and consumers, so
 * the order of the calls within a test is part of what it checks.
 */
using Engine;
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>The bytes here were worked out by hand from the numbers of the fields.</summary>
public class PacketTests
{
    /// <summary>
    /// The spaces group the fields for the reader of a test. They have to go, because FromHexString
    /// throws on them.
    /// </summary>
    private static byte[] Bytes(string hex) => Convert.FromHexString(hex.Replace(" ", ""));

    /// <summary>
    /// ToHexString writes capital letters and the comparison is exact, so the expected hex must be
    /// in capitals too.
    /// </summary>
    private static void AssertBytes(string hex, byte[] bytes) => Assert.Equal(hex.Replace(" ", ""), Convert.ToHexString(bytes));

    /// <summary>
    /// 08 03 is the version in field 1. 12 10 opens a map entry of 16 bytes: 8 for the key "motion"
    /// with its tag and length, 8 for the value, which holds fields 3, 4 and 5 with length 0. They
    /// are written although they are empty.
    /// </summary>
    [Fact]
    public void A_packet_without_motion_has_version_3_and_three_empty_tracks() =>
        AssertBytes("0803 1210 0A06 6D6F74696F6E 1206 1A00 2200 2A00", SarnetUtil.CreateSendData(new MotionDataBuilder(false).Build()));

    [Fact]
    public void A_track_carries_the_latest_sample_and_sends_each_event_once()
    {
        var builder = new AvatarMotionTrackBuilder();
        builder.EnqueueAvatarFaceMotion(Vector3.One, Quaternion.Identity, null);
        // Replaces the sample before it, so X alone is left in the bytes. Weights travel in
        // thousandths: 0.2495 is rounded to 250, which is FA 01, and 1 becomes 1000, which is E8
        // 07. Nothing is written for tongueOut.
        builder.EnqueueAvatarFaceMotion(
            Vector3.UnitX,
            Quaternion.Identity,
            new Dictionary<string, float>
            {
                ["eyeBlink_L"] = 0.2495f,
                ["mouthSmile_L"] = 1,
                ["tongueOut"] = 1,
            }
        );
        // The angle goes into the second field of the body's vector: 15 is its tag, 000000C0 is -2
        // as a float.
        builder.EnqueueAvatarRootRotY(-2);
        // Protobuf writes a negative int in ten bytes, which makes eleven (0B) with the tag.
        builder.SetLoudnessPercentage(-1);
        // Without a third argument the second one fills two fields: 300 is AC 02, in fields 2 and
        // 3. The emote below tells them apart, as its 5 lands in field 3 and its 7 in field 2.
        builder.SetGestureEmote(new AvatarEmoteData(1, 300));
        builder.SetWholeEmote(new AvatarEmoteData(2, 5, 7));
        builder.SetIsFullMotion(true);
        AssertBytes(
            "0A12 1205 0D0000803F 1A00 2A07 08FA01 8001E807" // face: position, rotation, two weights
                + "1207 0A05 15000000C0" // body
                + "2A0B 10FFFFFFFFFFFFFFFFFF01" // loudness
                + "4208 0801 10AC02 18AC02 4A06 0802 1007 1805" // emotes
                + "5801",
            builder.Build().ToByteArray()
        );
        // The first Build has used up the samples and emotes, but full motion is a state that
        // stays. Setting the value it already has does not make the builder dirty, and Build still
        // writes it.
        builder.SetIsFullMotion(true);
        Assert.False(builder.IsDirty);
        AssertBytes("5801", builder.Build().ToByteArray());
    }

    [Fact]
    public void Every_value_of_a_packet_is_read_back()
    {
        // The weights are 0.01, 0.02 and so on in the order of the names. As they all differ, two
        // swapped fields would show up as wrong numbers.
        string[] weights = [.. BlendShapeLocation.SupportedNameList];
        var builder = new MotionDataBuilder(useCameraMap: true);
        var ann = builder.GetOrCreateAvatarMotionTrackBuilder("ann")!;
        ann.EnqueueAvatarFaceMotion(
            new Vector3(0.1f, 0.2f, 0.3f),
            Rotations.FromAngles(10, 20, 30),
            weights.Index().ToDictionary(weight => weight.Item, weight => (weight.Index + 1) / 100f)
        );
        ann.EnqueueAvatarBodyMotion(new Vector3(4, 5, 6));
        ann.SetLoudnessPercentage(7);
        ann.SetGestureEmote(new AvatarEmoteData(8, 9));
        ann.SetWholeEmote(new AvatarEmoteData(10, 11, 12));
        ann.SetCurrentAvatar(new UserAvatar { Name = "Sunday" });
        builder.GetOrCreateAvatarMotionTrackBuilder("ben")!.SetLoudnessPercentage(13);
        builder.CameraTrackBuilder.EnqueueCameraMotion("ben", new Vector3(14, 15, 16), new Vector3(17, 18, 19));
        builder.GiftTrackBuilder.SetGiftDivideNum(20);

        // Has to match the builder's setting, because cameras travel in another field when they
        // are kept by user.
        var consumer = new MotionDataConsumer(useCameraMap: true);
        consumer.Enqueue(SarnetUtil.CreateReceiveData(SarnetUtil.CreateSendData(builder.Build()), out _)!);
        var received = consumer.GetOrCreateAvatarMotionTrackConsumer("ann")!;
        var face = received.GetAvatarFaceMotionData()!.Value;
        var smile = face.BlendShape.ToDictionary();
        Assert.Equal(new Vector3(0.1f, 0.2f, 0.3f), face.Position);
        // The angles go through a quaternion and back, so they are compared with a tolerance,
        // unlike the position, which returns exactly.
        Assert.Equal(0, Vector3.Distance(new Vector3(10, 20, 30), face.Euler), 0.01f);
        Assert.Equal(
            weights.Index().Select(weight => (weight.Item, weight.Index + 1)),
            weights.Select(name => (name, (int)MathF.Round(100 * smile[name])))
        );
        Assert.Equal(new AvatarBodyMotionData(new Vector3(4, 5, 6)), received.GetAvatarBodyMotionData());
        Assert.Equal(
            (7, 13),
            (received.GetAvatarLoudnessPercentage(), consumer.GetOrCreateAvatarMotionTrackConsumer("ben")!.GetAvatarLoudnessPercentage())
        );
        Assert.Equal((new AvatarEmoteData(8, 9), new AvatarEmoteData(10, 11, 12)), (received.GetGestureEmote(), received.GetWholeEmote()));
        Assert.Contains("Sunday", received.GetCurrentAvatarData()!.UserJson);
        var camera = consumer.CameraTrackConsumer.GetCameraData("ben")!.Value;
        Assert.Equal(new Vector3(14, 15, 16), camera.Position);
        Assert.Equal(0, camera.Rotation.AngleTo(Rotations.FromAngles(17, 18, 19)), 0.1f);
        Assert.Equal(20, consumer.GiftTrackConsumer.GetGiftDivideNum());
    }

    /// <summary>
    /// 08 05 is the id and 12 01 78 the text "x". The second Build writes the id alone, which tells
    /// that the value still holds. Removing it is a change too: the builder becomes dirty although
    /// the next message is empty.
    /// </summary>
    [Fact]
    public void A_value_is_sent_once_and_its_id_until_it_is_removed()
    {
        var builder = new AdditionalTrackBuilder();
        builder.SetAdditionalData(SarnetAdditionalDataId.PresentationImage, "x");
        AssertBytes("0A05 0805 120178", builder.Build().ToByteArray());
        AssertBytes("0A02 0805", builder.Build().ToByteArray());
        builder.RemoveAdditionalData(SarnetAdditionalDataId.PresentationImage);
        Assert.True(builder.IsDirty);
        AssertBytes("", builder.Build().ToByteArray());
    }

    /// <summary>
    /// 0A opens field 1, the list. 12 opens field 2, the map, with the key 0A 01 61 for "a". The
    /// pose is the same in both: 1D is the tag of Z, followed by -2, and 12 00 is a rotation that
    /// is present but all zero.
    /// </summary>
    [Theory]
    [InlineData(false, "0A09 0A05 1D000000C0 1200")]
    [InlineData(true, "120E 0A0161 1209 0A05 1D000000C0 1200")]
    public void A_camera_is_sent_in_a_list_or_in_a_map_by_user(bool useCameraMap, string hex)
    {
        var builder = new CameraTrackBuilder(useCameraMap);
        var consumer = new CameraTrackConsumer(useCameraMap);
        builder.EnqueueCameraMotion("a", Vector3.One, default);
        builder.EnqueueCameraMotion("a", new Vector3(0, 0, -2), default);
        AssertBytes(hex, builder.Build().ToByteArray());
        consumer.Enqueue(CameraTrack.Parser.ParseFrom(Bytes(hex)));
        // Reading a pose uses it up. The tuple is evaluated from left to right, so the first call
        // gets the pose and the second gets null.
        Assert.Equal((-2, null), (consumer.GetCameraData("a")!.Value.Position.Z, consumer.GetCameraData("a")));
    }

    /// <summary>
    /// X takes the lowest ten bits, Y starts at 1024 and Z at 1048576. Fractions are cut off, so
    /// 90.5 gives 90 * 1024 = 92160. An angle below zero is first brought into the circle: -0.003
    /// becomes 359.997 and then 359.
    /// </summary>
    [Theory]
    [InlineData(0, 90.5f, 0, 92160u)]
    [InlineData(10.9f, 20.9f, 30.9f, 10 + 20 * 1024 + 30 * 1048576u)]
    [InlineData(-0.003f, 0.5f, 0.5f, 359u)]
    public void A_rotation_is_packed_into_one_number_as_three_whole_angles(float x, float y, float z, uint packed)
    {
        // The tiny offsets keep angles that should be whole from coming out a hair below and being
        // cut to the number before, such as 0 to 359.
        Assert.Equal(packed, SarnetUtil.ConvertTo32BitQuaternion(Rotations.FromAngles(x + 0.0001f * Math.Sign(y), y, z + 0.0001f)));
        // A reader must ignore the top three bits. Z needs only bits 20 to 28, as 359 fits into
        // nine. Each angle may have lost almost a degree, hence the tolerance of 2.
        Assert.InRange(SarnetUtil.ConvertFrom32BitQuaternion(packed | 0xE000_0000).AngleTo(Rotations.FromAngles(x, y, z)), 0, 2);
    }

    /// <summary>
    /// What counts in the first row is that a rotation is present, even an empty one. The last row
    /// announces nine bytes but has four.
    /// </summary>
    [Theory]
    [InlineData("0A09 1205 0D0000803F 1A00", true)]
    [InlineData("0A09 1205 0D0000C07F 1A00", false)] // not a number
    [InlineData("0A09 1205 0D0000807F 1A00", false)] // infinite
    [InlineData("0A09 1205 0DCAF24971 1A00", false)] // 1e30
    [InlineData("0A07 1205 0D0000803F", false)] // no rotation
    [InlineData("0A0C 1200 1A00 2A06 08FFFFFFFF07", false)] // a weight of two million
    [InlineData("1200", false)] // a body without its vector
    [InlineData("5206 1202 0863 2200", false)] // bone 99
    [InlineData("5202 1200", false)] // full motion without word of the hands
    [InlineData("0A09 1205 0D00", false)] // cut
    public void Packets_of_all_versions_are_accepted_if_they_can_be_shown(string track, bool isTaken)
    {
        // Builds the map entry for user "a" by hand. Its lengths are single bytes, so a track has
        // to stay well below 128 bytes.
        byte[] entry = [0x0A, 1, (byte)'a', 0x12, (byte)Bytes(track).Length, .. Bytes(track)];
        var packet = new Packet { Version = 9, DataMap = { ["motion"] = ByteString.CopyFrom([0x12, (byte)entry.Length, .. entry]) } };
        // The unknown version 9 is no reason to refuse a packet. A refused one gives null and
        // version 0 instead of an exception.
        Assert.Equal((isTaken, isTaken ? 9 : 0), (SarnetUtil.CreateReceiveData(packet.ToByteArray(), out var version) is not null, version));
    }

    [Fact]
    public void A_reader_converts_old_face_data_and_gets_the_latest_full_motion()
    {
        var consumer = new AvatarMotionTrackConsumer();
        // A list of 16 weights is not taken as a face. The list of 12 + 1 + 5 = 18 below is, and
        // its weight at index 12 is read as jawOpen.
        consumer.Enqueue(new() { FaceList = { new AvatarMotionTrack.Types.Face { BlendShepeValueList = { new float[16] } } } });
        Assert.Null(consumer.GetAvatarFaceMotionData());
        consumer.Enqueue(
            new()
            {
                FaceList = { new AvatarMotionTrack.Types.Face { BlendShepeValueList = { new float[12], 0.5f, new float[5] } } },
                FullMotionList = { new long[] { 5, 9, 7 }.Select(time => new AvatarMotionTrack.Types.FullMotion { Timestamp = time }) },
            }
        );
        Assert.Equal(0.5f, consumer.GetAvatarFaceMotionData()!.Value.BlendShape.ToDictionary()["jawOpen"]);
        // Latest means the highest timestamp, not the last in the list: 9 wins over the 7 behind
        // it.
        Assert.Equal((9, 2), (consumer.GetAvatarFullMotionData()!.Timestamp, consumer.DataVersion));
    }

    /// <summary>
    /// The poses are 3 + 9 = 12 frames apart. When the second comes in, the camera is halfway
    /// between them, so it runs six frames behind, a tenth of a second at 60 frames a second.
    /// </summary>
    [Fact]
    public void A_camera_plays_its_poses_a_tenth_of_a_second_late()
    {
        using var app = TestApp.Start();
        var camera = new CameraInterpolator();
        camera.UpdateCameraKeyframe(new CameraData(Vector3.Zero, Quaternion.Identity));
        app.Frames(3);
        Assert.False(camera.Update());
        app.Frames(9);
        camera.UpdateCameraKeyframe(new CameraData(Vector3.UnitX, Quaternion.Identity));
        Assert.True(camera.Update());
        Assert.Equal(0.5f, camera.Position.X, 0.01f);
    }
}
