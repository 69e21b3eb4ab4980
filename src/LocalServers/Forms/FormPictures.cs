using System.Security.Cryptography;

namespace Tesmira.LocalServers;

/// <summary>
/// The pictures that users send with their answers. Programs fetch pictures without a token, so each has a key that cannot be guessed. The key is in
/// the URL's query, which no log shows.
/// </summary>
[Schema(
    "form-pictures-1",
    "CREATE TABLE form_pictures (key TEXT PRIMARY KEY, user TEXT NOT NULL REFERENCES users (id), section INTEGER NOT NULL, file BLOB NOT NULL) STRICT"
)]
internal sealed class FormPictures(Database database, ServerAddress address) : IFeature
{
    private const string Marker = "forms/picture?key=";

    /// <summary>For each user and section. Beyond this the oldest are deleted, but never the submitted one.</summary>
    private const int MaxKept = 4;

    public void Map(Routes routes) =>
        routes.Open.MapGet("forms/picture", (string? key) => Read(key) is { } file ? Results.Bytes(file) : Results.NotFound()).AllowAnonymous();

    /// <summary>The servers' port changes, so answers keep the key only.</summary>
    public static string KeyOf(string url) => url.Split(Marker) is [_, var key] ? key : url;

    public string UrlOf(string key) => address.Http + Marker + key;

    public string Add(User user, int section, byte[] file, string submittedKey)
    {
        var key = RandomNumberGenerator.GetHexString(48);
        database.Write(connection =>
        {
            connection.Execute("INSERT INTO form_pictures VALUES (?1, ?2, ?3, ?4)", key, user.Id, section, file);
            connection.Execute(
                "DELETE FROM form_pictures WHERE rowid IN (SELECT rowid FROM form_pictures WHERE user = ?1 AND section = ?2 AND key != ?3 ORDER BY rowid DESC LIMIT -1 OFFSET ?4)",
                user.Id,
                section,
                submittedKey,
                MaxKept
            );
        });
        return key;
    }

    public bool Has(User user, int section, string key) =>
        database
            .Read(connection =>
                connection.Select("SELECT 1 FROM form_pictures WHERE key = ?1 AND user = ?2 AND section = ?3", _ => true, key, user.Id, section)
            )
            .Count > 0;

    private byte[]? Read(string? key) =>
        database
            .Read(connection => connection.Select("SELECT file FROM form_pictures WHERE key = ?1", row => row.GetFieldValue<byte[]>(0), key))
            .FirstOrDefault();
}
