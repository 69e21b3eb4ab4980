using System.Buffers.Binary;
using System.Security.Cryptography;

namespace Tesmira.LocalServers;

/// <summary>Each user's profile picture. Its version is part of its URL, so that a new picture gets a new URL.</summary>
[Schema(
    "portraits-0",
    "CREATE TABLE IF NOT EXISTS portraits (user TEXT PRIMARY KEY REFERENCES users (id), version TEXT NOT NULL, png BLOB NOT NULL) STRICT"
)]
internal sealed class Portraits(Database database)
{
    public const int MaxBytes = 2 << 20;
    private const int MaxPixels = 1024;

    // A PNG begins with its signature and the header, whose first numbers are the width, at byte 16, and the height, at byte 20.
    private static readonly byte[] Start = [0x89, .. "PNG\r\n\x1A\n"u8, 0, 0, 0, 13, .. "IHDR"u8];
    private static readonly byte[] End = [.. "IEND"u8, 0xAE, 0x42, 0x60, 0x82];

    /// <summary>Replaces the user's previous picture.</summary>
    public void Put(string user, byte[] png)
    {
        if (!IsPicture(png))
            throw new RefusedException(ErrorCode.PictureRefused, $"A picture is a PNG file of at most {MaxPixels} x {MaxPixels} pixels.");
        var version = Convert.ToHexStringLower(SHA256.HashData(png))[..16];
        database.Write(connection => connection.Execute("INSERT OR REPLACE INTO portraits VALUES (?1, ?2, ?3)", user, version, png));
    }

    /// <summary>Null for a user without a picture.</summary>
    public byte[]? Find(string user) =>
        database.Read(connection =>
            connection.Select("SELECT png FROM portraits WHERE user = ?1", row => row.GetFieldValue<byte[]>(0), user).FirstOrDefault()
        );

    private static bool IsPicture(ReadOnlySpan<byte> png) =>
        png.Length > 24 && png.StartsWith(Start) && png.EndsWith(End) && IsValidSide(png[16..]) && IsValidSide(png[20..]);

    private static bool IsValidSide(ReadOnlySpan<byte> number) => BinaryPrimitives.ReadUInt32BigEndian(number) is > 0 and <= MaxPixels;
}
