using System.Security.Cryptography;
using System.Text;
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>A row of the table "avatar-images".</summary>
/// <param name="Kind">"stamp", "pair" (a stamp for two avatars), "reaction" or "mini".</param>
internal sealed record AvatarImageKind(string Kind, int Id, string Name)
{
    public const int Owner = 1;
    public const int Guest = 2;

    public int[] Layers => Kind == "pair" ? [Owner, Guest] : [Owner];
}

/// <param name="Look">Of a mini avatar; 0 for stamps, which show the look that is worn.</param>
internal readonly record struct AvatarImageSlot(string User, AvatarImageKind Image, int Layer = AvatarImageKind.Owner, int Look = 0)
{
    public string UploadPath => $"avatar_images/{User}/{Image.Kind}/{Look}/{Image.Id}_{Layer}.webp";
}

/// <summary>The stamps, reactions and mini avatars of each user. An upload counts only once its hash has been checked.</summary>
[Schema(
    "avatar-images-1",
    """
        CREATE TABLE avatar_images (
            user TEXT NOT NULL REFERENCES users (id), kind TEXT NOT NULL, look INTEGER NOT NULL, id INTEGER NOT NULL, layer INTEGER NOT NULL,
            file BLOB NOT NULL, is_new INTEGER NOT NULL, PRIMARY KEY (user, kind, look, id, layer)) STRICT
        """
)]
internal sealed class AvatarImages(Database database, Follows follows, Uploads uploads, ServerOptions options)
{
    private readonly AvatarImageKind[] _all = MasterTable.Read<AvatarImageKind>(options, "avatar-images");

    public IEnumerable<AvatarImageKind> Of(params string[] kinds) => _all.Where(image => kinds.Contains(image.Kind));

    public AvatarImageKind Find(int id, params string[] kinds) =>
        Of(kinds).FirstOrDefault(image => image.Id == id) ?? throw new RefusedException(ErrorCode.PictureRefused, $"There is no image {id}.");

    /// <summary>The address for uploading the image. It works repeatedly until it expires.</summary>
    public string Sign(AvatarImageSlot slot) => uploads.Sign(slot.User, slot.UploadPath);

    /// <summary>Stores the uploaded images: all of them, or none if one is missing or doesn't match its hash.</summary>
    public void Accept(IEnumerable<(AvatarImageSlot Slot, string Hash)> images, string nonce, string key) =>
        database.Write(connection =>
        {
            // Without duplicates, since reading an image takes a while and blocks all other writes.
            foreach (var (slot, hash) in images.Distinct())
            {
                if (uploads.Read(slot.UploadPath) is not { } file || !IsWebP(file) || HashOf(file, nonce + key) != hash)
                    throw new RefusedException(ErrorCode.PictureRefused, $"The image {slot.Image.Name} has not arrived whole.");
                connection.Execute(
                    "INSERT OR REPLACE INTO avatar_images VALUES (?1, ?2, ?3, ?4, ?5, ?6, 1)",
                    slot.User,
                    slot.Image.Kind,
                    slot.Look,
                    slot.Image.Id,
                    slot.Layer,
                    file
                );
            }
        });

    /// <summary>A look's id is its position in the list, so the looks after a deleted one move up.</summary>
    public void DeleteMiniAvatar(string user, int look) =>
        database.Write(connection =>
        {
            const string Minis = "WHERE user = ?1 AND kind = 'mini' AND look";
            connection.Execute($"DELETE FROM avatar_images {Minis} = ?2", user, look);
            // By way of negative numbers, so that no two rows ever have the same key.
            connection.Execute($"UPDATE avatar_images SET look = -look {Minis} > ?2", user, look);
            connection.Execute($"UPDATE avatar_images SET look = -look - 1 {Minis} < 0", user);
        });

    /// <summary>The images that the user has not been shown yet, each with its layers from back to front. Stamps for two show a friend, too.</summary>
    /// <param name="language">Of the words on stamps for two; one of ours.</param>
    public List<ShownImage> FindNew(string user, string language, params string[] kinds)
    {
        var friends = follows.FriendsOf(user);
        return database.Read(connection =>
        {
            var shown = new List<ShownImage>();
            foreach (var image in Of(kinds))
            {
                var friend = image.Kind == "pair" ? FindFriend(connection, friends, image) : null;
                if (image.Kind == "pair" && friend is null)
                    continue;
                shown.AddRange(
                    connection.Select(
                        "SELECT look, file FROM avatar_images WHERE user = ?1 AND kind = ?2 AND id = ?3 AND layer = ?4 AND is_new",
                        row => new ShownImage(image.Name, row.GetInt32(0), Frame(image, friend, row.GetFieldValue<byte[]>(1), language)),
                        user,
                        image.Kind,
                        image.Id,
                        AvatarImageKind.Owner
                    )
                );
            }
            return shown.OrderBy(image => image.Look).ToList();
        });
    }

    /// <summary>Marks the images as shown. This is a call of its own, since the response that delivered them may have been lost.</summary>
    public void MarkShown(string user, params string[] kinds) =>
        database.Write(connection =>
        {
            foreach (var kind in kinds)
                connection.Execute("UPDATE avatar_images SET is_new = 0 WHERE user = ?1 AND kind = ?2", user, kind);
        });

    /// <summary>The second avatar on the user's stamp for two; null if none of their friends has made stamps.</summary>
    private static byte[]? FindFriend(SqliteConnection connection, IEnumerable<string> friends, AvatarImageKind stamp) =>
        friends
            .SelectMany(friend =>
                connection.Select(
                    "SELECT file FROM avatar_images WHERE user = ?1 AND kind = ?2 AND id = ?3 AND layer = ?4",
                    row => row.GetFieldValue<byte[]>(0),
                    friend,
                    stamp.Kind,
                    stamp.Id,
                    AvatarImageKind.Guest
                )
            )
            .FirstOrDefault();

    /// <summary>Adds the layers behind and in front of a stamp for two. Users upload only the avatars; the rest is the same for everybody.</summary>
    private byte[][] Frame(AvatarImageKind image, byte[]? friend, byte[] avatar, string language)
    {
        return friend is null ? [avatar] : [Shared("back"), friend, avatar, Shared(language)];

        byte[] Shared(string part) => File.ReadAllBytes(Path.Combine(options.ContentFolder, "master", "files", "stamps", $"{image.Id}_{part}.png"));
    }

    private static bool IsWebP(ReadOnlySpan<byte> file) => file.Length > 12 && file.StartsWith("RIFF"u8) && file[8..].StartsWith("WEBP"u8);

    private static string HashOf(byte[] file, string suffix) => Convert.ToHexStringLower(MD5.HashData([.. file, .. Encoding.UTF8.GetBytes(suffix)]));
}

internal sealed record ShownImage(string Name, int Look, byte[][] Layers);
