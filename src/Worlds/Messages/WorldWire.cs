using System.IO.Compression;
using System.Text.Json;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Worlds;

/// <summary>Serialises the values that a world's devices exchange, and validates those that are received.</summary>
public static class WorldWire
{
    /// <summary>The limit for unpacked data, because a small message could otherwise unpack to any size.</summary>
    public const int MaxInflatedBytes = 1 << 20;

    private const float MaxMagnitude = 1e6f;

    public static string ToText(IMessage message) => Convert.ToBase64String(message.ToByteArray());

    /// <summary>Null if the text isn't such a message in base64.</summary>
    public static T? FromText<T>(MessageParser<T> parser, JsonElement? text)
        where T : class, IMessage<T> =>
        text is { ValueKind: JsonValueKind.String } json && json.TryGetBytesFromBase64(out var bytes) ? TryParse(parser, bytes) : null;

    public static T? TryParse<T>(MessageParser<T> parser, ReadOnlySpan<byte> bytes)
        where T : class, IMessage<T>
    {
        try
        {
            return parser.ParseFrom(bytes);
        }
        catch (InvalidProtocolBufferException)
        {
            return null;
        }
    }

    public static byte[] ToJson<T>(T record) => JsonSerializer.SerializeToUtf8Bytes(record, MultiGameUtil.Format);

    public static T FromJson<T>(byte[] bytes) =>
        JsonSerializer.Deserialize<T>(bytes, MultiGameUtil.Format) ?? throw new InvalidDataException("The record is null.");

    public static ProtobufVector2 ToWire(this Vector2 vector) => SarnetUtil.ConvertToProtoVector2(vector);

    public static ProtobufVector3 ToWire(this Vector3 vector) => SarnetUtil.ConvertToProtoVector3(vector);

    public static ProtobufVector3 ToWire(this Quaternion rotation) => SarnetUtil.ConvertToProtoVector3(rotation);

    /// <summary>Throws for NaN and for absurdly large numbers, which would stay in the physics for good.</summary>
    public static float Checked(float number) =>
        MathF.Abs(number) <= MaxMagnitude ? number : throw new InvalidDataException($"{number} is out of range.");

    public static Vector2 ToVector(this ProtobufVector2? vector) =>
        vector is null ? throw new InvalidDataException("A vector is missing.") : new(Checked(vector.X), Checked(vector.Y));

    public static Vector3 ToVector(this ProtobufVector3? vector) =>
        vector is null ? throw new InvalidDataException("A vector is missing.") : new(Checked(vector.X), Checked(vector.Y), Checked(vector.Z));

    public static Quaternion ToRotation(this ProtobufVector3? degrees) => Rotations.FromAngles(degrees.ToVector());

    public static byte[] Deflate(byte[] data)
    {
        using var packed = new MemoryStream();
        using (var deflater = new DeflateStream(packed, CompressionLevel.Fastest))
            deflater.Write(data);
        return packed.ToArray();
    }

    /// <summary>Throws for damaged data, and for more than <see cref="MaxInflatedBytes"/>.</summary>
    public static byte[] Inflate(byte[] packed)
    {
        using var inflater = new DeflateStream(new MemoryStream(packed), CompressionMode.Decompress);
        using var data = new MemoryStream();
        Span<byte> chunk = stackalloc byte[4096];
        while (inflater.Read(chunk) is > 0 and var count)
        {
            if (data.Length + count > MaxInflatedBytes)
                throw new InvalidDataException("The data is too large.");
            data.Write(chunk[..count]);
        }
        return data.ToArray();
    }
}
