using System.Security.Cryptography;
using System.Text;

namespace Tesmira.LocalServers;

/// <summary>Images that programs put into the storage themselves, at addresses that a feature has signed for a while.</summary>
[Schema("uploads-1", "CREATE TABLE uploads (path TEXT PRIMARY KEY, file BLOB NOT NULL) STRICT")]
internal sealed class Uploads(Database database, ServerAddress address, TimeProvider time) : IFeature
{
    private const int MaxBytes = 4 << 20;
    private static readonly TimeSpan ValidFor = TimeSpan.FromMinutes(15);

    private readonly byte[] _key = RandomNumberGenerator.GetBytes(32);

    public void Map(Routes routes) => routes.Open.MapPut("upload/{**path}", PutAsync);

    /// <summary>Hands out to everybody what was uploaded to a folder, below "storage" and both environments' origins alike.</summary>
    public void Serve(Routes routes, string folder)
    {
        foreach (var server in new[] { "storage", "origin", "pumlo-lab-public-origin" })
            routes.Open.MapGet(
                $"{server}/{folder}/{{**name}}",
                (string? name) => Read($"{folder}/{name}") is { } file ? Results.Bytes(file) : Results.NotFound()
            );
    }

    /// <summary>An address to which anybody who has it can PUT the file of this path.</summary>
    public string Sign(string path)
    {
        var expires = (time.GetUtcNow() + ValidFor).ToUnixTimeSeconds();
        return $"{address.Http}upload/{path}?expires={expires}&signature={Encoding.ASCII.GetString(SignatureOf(path, expires))}";
    }

    public void Put(string path, byte[] file) =>
        database.Write(connection => connection.Execute("INSERT OR REPLACE INTO uploads VALUES (?1, ?2)", path, file));

    public bool Has(string path) =>
        database.Read(connection => connection.Select("SELECT 1 FROM uploads WHERE path = ?1", _ => true, path)).Count > 0;

    public byte[]? Read(string path) =>
        database
            .Read(connection => connection.Select("SELECT file FROM uploads WHERE path = ?1", row => row.GetFieldValue<byte[]>(0), path))
            .FirstOrDefault();

    private byte[] SignatureOf(string? path, long expires) =>
        Encoding.ASCII.GetBytes(Convert.ToHexString(HMACSHA256.HashData(_key, Encoding.UTF8.GetBytes($"{expires} {path}"))));

    private async Task<IResult> PutAsync(HttpRequest request, string? path, long expires = 0, string signature = "")
    {
        if (
            expires < time.GetUtcNow().ToUnixTimeSeconds()
            || !CryptographicOperations.FixedTimeEquals(SignatureOf(path, expires), Encoding.ASCII.GetBytes(signature))
        )
            return Results.StatusCode(StatusCodes.Status403Forbidden);
        if (request.ContentLength is not (> 0 and <= MaxBytes and long length))
            return Results.StatusCode(StatusCodes.Status413PayloadTooLarge);
        var file = new byte[length];
        await request.Body.ReadExactlyAsync(file, request.HttpContext.RequestAborted);
        Put(path!, file);
        return Results.Ok();
    }
}
