/*
 * Unpacks an uploaded ZIP file into memory and checks the two files in it before an AvatarArchive
 * is made of them. Read compares the beginning of the thumbnail, then CheckModel goes through the
 * model: its GLB frame, the VRM part, the bones and the number of triangles. The first check that
 * fails ends the reading, with a short code as the exception's message. Nothing is written to disk
 * here.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>An uploaded avatar that has passed the partner platform's checks.</summary>
internal sealed record AvatarArchive(byte[] Vrm, byte[] Thumbnail)
{
    /// <summary>
    /// Applies to each of the two files, not to their sum.
    /// </summary>
    private const int MaxUnpackedBytes = 64 << 20;

    /// <summary>Parsed, it takes about a hundred times as much memory.</summary>
    private const int MaxJsonBytes = 4 << 20;

    // A GLB file has a header of 12 bytes, then the JSON and the data, each behind a chunk header.
    private const int JsonStart = 20;
    private const int ChunkHeader = 8;

    /// <summary>
    /// Each exists on the left and on the right, which makes 12 bones.
    /// </summary>
    private static readonly string[] Limbs = ["UpperArm", "LowerArm", "Hand", "UpperLeg", "LowerLeg", "Foot"];
    private static readonly string[] RequiredBones =
    [
        "hips",
        "spine",
        "chest",
        "neck",
        "head",
        .. Limbs.SelectMany(limb => new[] { "left" + limb, "right" + limb }),
    ];

    private static ReadOnlySpan<byte> PngSignature => [0x89, (byte)'P', (byte)'N', (byte)'G'];

    /// <summary>Throws an <see cref="InvalidDataException"/> whose message is the reason for the refusal.</summary>
    public static AvatarArchive Read(Stream zip, int maxTriangles)
    {
        using var archive = new ZipArchive(zip);
        var vrm = Unpack(archive, "avatar.vrm");
        var thumbnail = Unpack(archive, "thumbnail.png");
        Require(thumbnail.AsSpan().StartsWith(PngSignature), "invalid_thumbnail");
        // Malformed content shows itself as exceptions of the parser, of casts or of slices, and
        // all become one reason. The refusals from Require are InvalidDataExceptions, so they pass
        // with their own reason.
        try
        {
            CheckModel(vrm, maxTriangles);
        }
        catch (Exception error)
            when (error is JsonException or ArgumentException or InvalidOperationException or FormatException or OverflowException)
        {
            throw new InvalidDataException("invalid_gltf", error);
        }
        return new AvatarArchive(vrm, thumbnail);
    }

    private static byte[] Unpack(ZipArchive archive, string name)
    {
        var entry = archive.GetEntry(name) ?? throw new InvalidDataException("missing_file");
        // Checked before the array is allocated, since the length comes from the upload.
        Require(entry.Length <= MaxUnpackedBytes, "file_too_large");
        using var stream = entry.Open();
        var bytes = new byte[entry.Length];
        stream.ReadExactly(bytes);
        return bytes;
    }

    private static void CheckModel(ReadOnlySpan<byte> file, int maxTriangles)
    {
        // The name of the format and version 2, then at byte 8 the length of the whole file, which
        // must be exact.
        Require(file.StartsWith("glTF\x02\0\0\0"u8) && BinaryPrimitives.ReadInt32LittleEndian(file[8..]) == file.Length, "invalid_gltf");
        var jsonLength = BinaryPrimitives.ReadInt32LittleEndian(file[12..]);
        Require(jsonLength <= MaxJsonBytes, "file_too_large");
        var model = JsonNode.Parse(file.Slice(JsonStart, jsonLength));
        // A file of 1000 bytes with 300 bytes of JSON leaves 672 for data. Without a data chunk
        // this is negative, so any buffer view is refused.
        var dataLength = file.Length - JsonStart - jsonLength - ChunkHeader;
        Require(List(model, "bufferViews").All(view => ((long?)view?["byteOffset"] ?? 0) + (long?)view?["byteLength"] <= dataLength), "invalid_gltf");

        var vrm = model?["extensions"]?["VRM"] ?? throw new InvalidDataException("not_vrm");
        Require(vrm["meta"] is JsonObject, "missing_meta");
        var nodes = List(model, "nodes").Count;
        // A bone counts only if it points to an existing node.
        var bones = List(vrm["humanoid"], "humanBones")
            .Where(bone => (int?)bone?["node"] is >= 0 and var node && node < nodes)
            .Select(bone => (string?)bone!["bone"]);
        Require(!RequiredBones.Except(bones).Any(), "missing_humanoid_bones");

        // A part without indices is counted by its vertices. One with neither gets -1, which
        // throws below and ends as invalid_gltf.
        var vertexAccessors = List(model, "meshes")
            .SelectMany(mesh => List(mesh, "primitives"))
            .Select(part => (int?)(part?["indices"] ?? part?["attributes"]?["POSITION"]) ?? -1);
        // Three entries make a triangle: counts of 300 and 150 give 150.
        var triangles = vertexAccessors.Sum(accessor => (long?)List(model, "accessors")[accessor]?["count"] ?? 0) / 3;
        Require(triangles > 0, "no_mesh");
        Require(triangles <= maxTriangles, "too_many_triangles");
    }

    /// <summary>
    /// Something missing counts as an empty list, but a value that is no array throws.
    /// </summary>
    private static JsonArray List(JsonNode? owner, string name) => owner?[name]?.AsArray() ?? [];

    private static void Require(bool holds, string reason)
    {
        if (!holds)
            throw new InvalidDataException(reason);
    }
}
