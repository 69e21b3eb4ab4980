/*
 * Builds and opens the protobuf packets that carry motion data, and converts vectors, rotations
 * and face weights between the program's types and their wire types. A packet is a version number
 * and a map from keys to serialized messages, with the motion under a fixed key beside any
 * additional data. CreateReceiveData relies on TryParsePacket, which also checks size and
 * validity. The class keeps no state, so each conversion depends on its arguments alone. Every
 * encoder must stay in step with its decoder, or the two ends of a stream read different values.
 */
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;
using FaceBlendShapes = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types.FaceBlendShapes;

namespace Tesmira.Features;

/// <summary>Packs and opens the packets of the motion stream, and converts values to and from their form on the wire.</summary>
public static class SarnetUtil
{
    /// <summary>
    /// Written into each packet that is sent. Receiving doesn't compare with it: the packet's own
    /// number is handed to the caller, who decides what to do with another version.
    /// </summary>
    public const int PacketVersion = 3;
    public const string PacketMotionKey = "motion";
    public const int LoudnessPercentageMute = -1;

    /// <summary>Returned while no loudness is known. It is never sent.</summary>
    public const int LoudnessPercentageInvalid = -9999;

    /// <summary>
    /// Serializes each message on its own before it goes into the map, so a receiver can open the
    /// motion without knowing the types of the other entries. Null additional data gives a packet
    /// with motion only.
    /// </summary>
    public static byte[] CreateSendData(MotionData motionData, IReadOnlyDictionary<string, IMessage>? additionalData = null)
    {
        var packet = new Packet { Version = PacketVersion, DataMap = { [PacketMotionKey] = motionData.ToByteString() } };
        // The indexer replaces an existing entry, so additional data must not use the key
        // "motion", or it would take the place of the motion set above.
        foreach (var (key, message) in additionalData ?? Enumerable.Empty<KeyValuePair<string, IMessage>>())
            packet.DataMap[key] = message.ToByteString();
        return packet.ToByteArray();
    }

    /// <summary>
    /// An exact, case-sensitive comparison, which tells the motion from the additional entries in
    /// the same map.
    /// </summary>
    public static bool IsMotionTrack(string key) => key == PacketMotionKey;

    /// <summary>Opens a packet of any version. False when it is truncated, too large, or contains invalid motion.</summary>
    /// <param name="motionData">Null for a packet without motion.</param>
    public static bool TryParsePacket(ReadOnlySpan<byte> bytes, out Packet packet, out MotionData? motionData)
    {
        // Both results are set before the first return, so the packet is never null, even when the
        // method returns false.
        packet = new Packet();
        motionData = null;
        // Checked before parsing, so that an oversized packet costs no parsing or memory. A length
        // of exactly MaxPacketBytes is still accepted.
        if (bytes.Length > MotionRules.MaxPacketBytes)
            return false;
        try
        {
            packet.MergeFrom(bytes);
            // A missing key leaves the motion null, which still counts as success. An entry that
            // is present but empty parses to a message with default values, and so has to pass
            // IsValid like any other.
            if (packet.DataMap.TryGetValue(PacketMotionKey, out var motion))
                motionData = MotionData.Parser.ParseFrom(motion);
            // Motion that breaks the rules stays in the out parameter although the result is
            // false, so callers must look at the result before they use it.
            return motionData is null || MotionRules.IsValid(motionData);
        }
        catch (InvalidProtocolBufferException)
        {
            // Reached for a broken packet, and also for broken motion inside a readable one. In
            // the second case the packet is already filled, but the motion is still null.
            return false;
        }
    }

    /// <summary>The motion of a packet; null, and version 0, when it has none that can be used.</summary>
    public static MotionData? CreateReceiveData(ReadOnlySpan<byte> bytes, out int version)
    {
        // Success alone is not enough here, because a packet with additional data only also parses
        // successfully.
        var hasMotion = TryParsePacket(bytes, out var packet, out var motionData) && motionData is not null;
        version = hasMotion ? packet.Version : 0;
        return hasMotion ? motionData : null;
    }

    public static ProtobufVector2 ConvertToProtoVector2(Vector2 vector) => new() { X = vector.X, Y = vector.Y };

    public static ProtobufVector3 ConvertToProtoVector3(Vector3 vector) =>
        new()
        {
            X = vector.X,
            Y = vector.Y,
            Z = vector.Z,
        };

    /// <summary>
    /// Sends a rotation as three angles; ConvertToQuaternion is the way back.
    /// </summary>
    public static ProtobufVector3 ConvertToProtoVector3(Quaternion rotation) => ConvertToProtoVector3(rotation.ToAngles());

    /// <summary>An absent vector is zero.</summary>
    public static Vector3 ConvertToVector3(ProtobufVector3? message) => message is null ? default : new(message.X, message.Y, message.Z);

    /// <summary>
    /// An absent message becomes three zero angles, through ConvertToVector3.
    /// </summary>
    public static Quaternion ConvertToQuaternion(ProtobufVector3? degrees) => Rotations.FromAngles(ConvertToVector3(degrees));

    /// <summary>
    /// Packs a whole rotation into one number. Only ConvertFrom32BitQuaternion can read it, not the
    /// conversions by way of three angles.
    /// </summary>
    public static uint ConvertTo32BitQuaternion(Quaternion rotation) => QuaternionCompress.EncodeEuler(rotation);

    public static Quaternion ConvertFrom32BitQuaternion(uint packed) => QuaternionCompress.DecodeEuler(packed);

    /// <summary>Weights are sent in thousandths. Adding half of one rounds the result, since the cast truncates.</summary>
    public static int ConvertBlendShapeFloatToInt(float weight) => (int)((weight + 0.0005f) * 1000f);

    /// <summary>
    /// The float divisor matters, since dividing by an int would turn 250 into 0 and not 0.25.
    /// Finer steps are lost on the way: 0.1234 is sent as 123 and comes back as 0.123.
    /// </summary>
    public static float ConvertBlendShapeIntToFloat(int thousandths) => thousandths / 1000f;

    /// <summary>
    /// Only the weights named here are sent. One that is added must also be added to the private
    /// ConvertToBlendShapes below, or receivers will not see it.
    /// </summary>
    public static FaceBlendShapes ConvertToProtoBlendShapes(ARKitBlendShapeLocation weights)
    {
        return new FaceBlendShapes
        {
            EyeBlinkLeft = Thousandths(BlendShapeLocation.EyeBlinkLeft),
            EyeBlinkRight = Thousandths(BlendShapeLocation.EyeBlinkRight),
            EyeLookDownLeft = Thousandths(BlendShapeLocation.EyeLookDownLeft),
            EyeLookDownRight = Thousandths(BlendShapeLocation.EyeLookDownRight),
            EyeLookInLeft = Thousandths(BlendShapeLocation.EyeLookInLeft),
            EyeLookInRight = Thousandths(BlendShapeLocation.EyeLookInRight),
            EyeLookOutLeft = Thousandths(BlendShapeLocation.EyeLookOutLeft),
            EyeLookOutRight = Thousandths(BlendShapeLocation.EyeLookOutRight),
            EyeLookUpLeft = Thousandths(BlendShapeLocation.EyeLookUpLeft),
            EyeLookUpRight = Thousandths(BlendShapeLocation.EyeLookUpRight),
            EyeWideLeft = Thousandths(BlendShapeLocation.EyeWideLeft),
            EyeWideRight = Thousandths(BlendShapeLocation.EyeWideRight),
            JawOpen = Thousandths(BlendShapeLocation.JawOpen),
            MouthClose = Thousandths(BlendShapeLocation.MouthClose),
            MouthFunnel = Thousandths(BlendShapeLocation.MouthFunnel),
            MouthSmileLeft = Thousandths(BlendShapeLocation.MouthSmileLeft),
            MouthSmileRight = Thousandths(BlendShapeLocation.MouthSmileRight),
        };

        int Thousandths(string name) => ConvertBlendShapeFloatToInt(weights[name]);
    }

    /// <summary>The weights of a face in either of its forms; null when it has none.</summary>
    public static ARKitBlendShapeLocation? ConvertToBlendShapes(AvatarMotionTrack.Types.Face face)
    {
        // The form with named fields wins when a face has both.
        if (face.BlendShapes is { } sent)
            return ConvertToBlendShapes(sent);
        // A shorter list is refused whole, because the loop below would read past its end. Extra
        // values in a longer list are ignored.
        if (face.BlendShepeValueList.Count < ARKitBlendShapeLocation.Count)
            return null;
        var weights = new ARKitBlendShapeLocation();
        // Values are matched by position alone, so the list must follow the index order of
        // ARKitBlendShapeLocation. They are taken as they are, without the division by 1000 that
        // the named fields need.
        for (var i = 0; i < ARKitBlendShapeLocation.Count; i++)
            weights[i] = face.BlendShepeValueList[i];
        return weights;
    }

    /// <summary>
    /// The reverse of ConvertToProtoBlendShapes. Weights that aren't named here keep the value that
    /// a new ARKitBlendShapeLocation gives them.
    /// </summary>
    private static ARKitBlendShapeLocation ConvertToBlendShapes(FaceBlendShapes sent)
    {
        return new ARKitBlendShapeLocation
        {
            [BlendShapeLocation.EyeBlinkLeft] = ConvertBlendShapeIntToFloat(sent.EyeBlinkLeft),
            [BlendShapeLocation.EyeBlinkRight] = ConvertBlendShapeIntToFloat(sent.EyeBlinkRight),
            [BlendShapeLocation.EyeLookDownLeft] = ConvertBlendShapeIntToFloat(sent.EyeLookDownLeft),
            [BlendShapeLocation.EyeLookDownRight] = ConvertBlendShapeIntToFloat(sent.EyeLookDownRight),
            [BlendShapeLocation.EyeLookInLeft] = ConvertBlendShapeIntToFloat(sent.EyeLookInLeft),
            [BlendShapeLocation.EyeLookInRight] = ConvertBlendShapeIntToFloat(sent.EyeLookInRight),
            [BlendShapeLocation.EyeLookOutLeft] = ConvertBlendShapeIntToFloat(sent.EyeLookOutLeft),
            [BlendShapeLocation.EyeLookOutRight] = ConvertBlendShapeIntToFloat(sent.EyeLookOutRight),
            [BlendShapeLocation.EyeLookUpLeft] = ConvertBlendShapeIntToFloat(sent.EyeLookUpLeft),
            [BlendShapeLocation.EyeLookUpRight] = ConvertBlendShapeIntToFloat(sent.EyeLookUpRight),
            [BlendShapeLocation.EyeWideLeft] = ConvertBlendShapeIntToFloat(sent.EyeWideLeft),
            [BlendShapeLocation.EyeWideRight] = ConvertBlendShapeIntToFloat(sent.EyeWideRight),
            [BlendShapeLocation.JawOpen] = ConvertBlendShapeIntToFloat(sent.JawOpen),
            [BlendShapeLocation.MouthClose] = ConvertBlendShapeIntToFloat(sent.MouthClose),
            [BlendShapeLocation.MouthFunnel] = ConvertBlendShapeIntToFloat(sent.MouthFunnel),
            [BlendShapeLocation.MouthSmileLeft] = ConvertBlendShapeIntToFloat(sent.MouthSmileLeft),
            [BlendShapeLocation.MouthSmileRight] = ConvertBlendShapeIntToFloat(sent.MouthSmileRight),
        };
    }

    /// <summary>Appends the item, and drops the oldest ones above the limit.</summary>
    public static void EnqueueWithLimit<T>(this Queue<T> queue, T item, int maxSize)
    {
        // Added before trimming, so a full queue of 3 briefly holds 4 and then loses its oldest
        // item. With a limit of 0 the new item is dropped too. The limit must not be negative,
        // since Dequeue throws on an empty queue.
        queue.Enqueue(item);
        while (queue.Count > maxSize)
            queue.Dequeue();
    }
}
