/*
 * Lets a client upload a file without a login, by a URL that carries its own permission. Sign puts
 * the user, the expiry and a keyed hash of both and the path into the URL; PutAsync computes the
 * hash again and stores the body only if it matches. Files are rows in the database under their
 * full path, and Serve makes those of one folder readable by GET.
 */
using System.Security.Cryptography;
using System.Text;

namespace Tesmira.LocalServers;

/// <summary>Images that programs upload to URLs that a feature has signed. The URLs are valid for a while.</summary>
[Schema("uploads-1", "CREATE TABLE uploads (path TEXT PRIMARY KEY, file BLOB NOT NULL) STRICT")]
internal sealed class Uploads(Database database, Users users, ServerAddress address, TimeProvider time) : IFeature
{
    /// <summary>
    /// 4 × 1,048,576 = 4,194,304 bytes.
    /// </summary>
    private const int MaxBytes = 4 << 20;
    private static readonly TimeSpan ValidFor = TimeSpan.FromMinutes(15);

    /// <summary>
    /// Made anew for each instance, so URLs signed before a restart are refused after it.
    /// </summary>
    private readonly byte[] _key = RandomNumberGenerator.GetBytes(32);

    public void Map(Routes routes) => routes.Open.MapPut("upload/{**path}", PutAsync).TakesUpTo(MaxBytes);

    /// <summary>Serves the uploads of a folder to everybody, below "storage" and the origins of both environments.</summary>
    public void Serve(Routes routes, string folder)
    {
        // All three prefixes lead to the same row: "storage/icons/a.png" and "origin/icons/a.png"
        // both read "icons/a.png". The prefix is not part of the stored path, but the folder is.
        foreach (var server in new[] { "storage", "origin", "pumlo-lab-public-origin" })
            routes.Open.MapGet(
                $"{server}/{folder}/{{**name}}",
                (string? name) => Read($"{folder}/{name}") is { } file ? Results.Bytes(file) : Results.NotFound()
            );
    }

    /// <summary>A URL to which anybody who has it can PUT the file of this path, in the user's name.</summary>
    public string Sign(string user, string path)
    {
        // Uses the servers' clock, so moving that on by more than 15 minutes ends the URL too.
        var expires = (time.GetUtcNow() + ValidFor).ToUnixTimeSeconds();
        return $"{address.Http}upload/{path}?user={user}&expires={expires}&signature={Encoding.ASCII.GetString(SignatureOf(user, path, expires))}";
    }

    /// <summary>
    /// A second file for the same path replaces the first.
    /// </summary>
    public void Put(string path, byte[] file) =>
        database.Write(connection => connection.Execute("INSERT OR REPLACE INTO uploads VALUES (?1, ?2)", path, file));

    public bool Has(string path) =>
        database.Read(connection => connection.Select("SELECT 1 FROM uploads WHERE path = ?1", _ => true, path)).Count > 0;

    public byte[]? Read(string path) =>
        database
            .Read(connection => connection.Select("SELECT file FROM uploads WHERE path = ?1", row => row.GetFieldValue<byte[]>(0), path))
            .FirstOrDefault();

    /// <summary>
    /// Sign and PutAsync must hash exactly the same text, so a change of its order or format
    /// belongs here, where both get it.
    /// </summary>
    private byte[] SignatureOf(string user, string? path, long expires) =>
        Encoding.ASCII.GetBytes(Convert.ToHexString(HMACSHA256.HashData(_key, Encoding.UTF8.GetBytes($"{expires} {user} {path}"))));

    private async Task<IResult> PutAsync(HttpContext context, string? path, string user = "", long expires = 0, string signature = "")
    {
        // Missing parameters fail here: expires defaults to 0, which is long past, and an empty
        // signature differs in length, for which FixedTimeEquals returns false.
        if (
            expires < time.GetUtcNow().ToUnixTimeSeconds()
            || !CryptographicOperations.FixedTimeEquals(SignatureOf(user, path, expires), Encoding.ASCII.GetBytes(signature))
        )
            return Results.StatusCode(StatusCodes.Status403Forbidden);
        // The user's id comes from the query, so it is used only after the signature has confirmed
        // it.
        context.Items[typeof(User)] = users.Get(user);
        var file = new MemoryStream();
        await context.Request.Body.CopyToAsync(file, context.RequestAborted);
        Put(path!, file.ToArray());
        return Results.Ok();
    }
}
