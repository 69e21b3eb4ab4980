using System.Security.Cryptography;
using System.Text;
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <param name="IconUrl">Their picture.</param>
public sealed record User(string Id, string Name, int Number, string DeviceKey, int Coin, string IconUrl);

/// <summary>What the host needs to act for a user.</summary>
public sealed record Session(string SessionId, string SessionToken, string PumloId, string Xuid, string DeviceKey, int Coin);

/// <summary>Everybody who ever used this data folder, and who is signed in.</summary>
/// <param name="database">Keeps them.</param>
/// <param name="catalogue">Has the looks that they begin with. Newcomers wear them in turn, so that people can be told apart.</param>
/// <param name="address">Where pictures are served; known once the servers run.</param>
public sealed class Users(Database database, Catalogue catalogue, Func<string> address)
{
    private const int FirstCoins = 10_000;
    private const int MostSessions = 20;
    private const string OldSessionsEnd =
        "DELETE FROM sessions WHERE user = ?1 AND rowid NOT IN (SELECT rowid FROM sessions WHERE user = ?1 ORDER BY rowid DESC LIMIT ?2)";
    private const string Columns = "SELECT id, name, number, device_key, coin, version FROM users LEFT JOIN portraits ON portraits.user = users.id";

    /// <summary>Signs the user in and makes them first if nobody has this name. Their last sessions go on.</summary>
    /// <param name="coin">What they have from now on; null leaves it as it is.</param>
    public Session StartSession(string name, int? coin)
    {
        var token = RandomNumberGenerator.GetHexString(64, lowercase: true);
        var user = database.Write(connection =>
        {
            var known = connection.Select(Columns + " WHERE name = ?1", Read, name).FirstOrDefault() ?? Make(connection, name);
            connection.Execute("INSERT INTO sessions VALUES (?1, ?2)", HashOf(token), known.Id);
            connection.Execute(OldSessionsEnd, known.Id, MostSessions);
            connection.Execute("UPDATE users SET coin = ?2 WHERE id = ?1", known.Id, coin ?? known.Coin);
            return known with { Coin = coin ?? known.Coin };
        });
        return new Session(token[..16], token, user.Id, user.Number.ToString(), user.DeviceKey, user.Coin);
    }

    public User? OfToken(string token) =>
        database.Read(connection =>
            connection.Select(Columns + " WHERE id = (SELECT user FROM sessions WHERE token_hash = ?1)", Read, HashOf(token)).FirstOrDefault()
        );

    public User? Find(string id) => database.Read(connection => connection.Select(Columns + " WHERE id = ?1", Read, id).FirstOrDefault());

    private User Make(SqliteConnection connection, string name)
    {
        var number = connection.Select("SELECT COUNT(*) + 1 FROM users", row => row.GetInt32(0))[0];
        var look = LookOf(number);
        var key = RandomNumberGenerator.GetHexString(32, lowercase: true);
        var user = new User($"user-{number}", name, number, key, FirstCoins, FirstIcon(look));
        connection.Execute(
            "INSERT INTO users (id, name, number, device_key, coin, current_look) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
            user.Id,
            user.Name,
            user.Number,
            user.DeviceKey,
            user.Coin,
            look
        );
        foreach (var (id, first) in catalogue.FirstLooks.Index())
            connection.Execute("INSERT INTO looks VALUES (?1, ?2, ?3)", user.Id, id, first);
        return user;
    }

    /// <summary>Only hashes are kept, so that a copied file signs nobody in.</summary>
    private static string HashOf(string token) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(token)));

    private int LookOf(int number) => (number - 1) % catalogue.FirstLooks.Count;

    private string FirstIcon(int look) => $"{address()}images/faces/{look}.png";

    private User Read(SqliteDataReader row)
    {
        var (id, number) = (row.GetString(0), row.GetInt32(2));
        var icon = row.IsDBNull(5) ? FirstIcon(LookOf(number)) : $"{address()}images/people/{id}/{row.GetString(5)}.png";
        return new User(id, row.GetString(1), number, row.GetString(3), row.GetInt32(4), icon);
    }
}
