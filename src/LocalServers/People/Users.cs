using System.Security.Cryptography;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <param name="IconUrl">The URL of their profile image.</param>
public sealed record User(string Id, string Name, int Number, string DeviceKey, string IconUrl)
{
    /// <summary>Whether the request comes from a session that was started with --debug.</summary>
    public bool IsDebug { get; init; }
}

/// <summary>Everybody who ever used this data folder. Newcomers wear the catalogue's first looks in turn, so that they can be told apart.</summary>
[Schema(
    "users-0",
    """
        CREATE TABLE IF NOT EXISTS users (
            id TEXT PRIMARY KEY, name TEXT NOT NULL UNIQUE, number INTEGER NOT NULL, device_key TEXT NOT NULL, coin INTEGER NOT NULL,
            current_look INTEGER NOT NULL DEFAULT 0) STRICT;
        DROP TABLE IF EXISTS sessions;
        """
)]
[Schema(
    "users-1",
    """
        ALTER TABLE users RENAME COLUMN name TO login;
        ALTER TABLE users ADD COLUMN name TEXT NOT NULL DEFAULT '';
        UPDATE users SET name = CASE login WHEN 'me' THEN 'Lila' ELSE login END;
        """
)]
internal sealed class Users(Database database, Catalogue catalogue, Wallet wallet, ServerAddress address)
{
    private const int FirstCoins = 10_000;
    private const int MaxNameLength = 40;

    /// <summary>
    /// How many looks a new user gets who doesn't choose an avatar first: as many as the closet shows. A further one would only appear once another is
    /// deleted.
    /// </summary>
    private const int MaxFirstLooks = 5;

    /// <summary>The login without --user. Others must not see this as the user's name, so that is taken from their first look.</summary>
    private const string DefaultLogin = "me";
    private const string Columns = "SELECT id, name, number, device_key, version FROM users LEFT JOIN portraits ON portraits.user = users.id";

    /// <summary>The user with this login, who is created if there is none.</summary>
    /// <param name="choosesAvatar">Whether a new user is about to choose an avatar. Other looks beside it would be strangers in their closet.</param>
    public User FindOrMake(string login, bool choosesAvatar = false) =>
        database.Write(connection =>
            connection.Select(Columns + " WHERE login = ?1", Read, login).FirstOrDefault()
            ?? Make(connection, login, choosesAvatar ? 1 : MaxFirstLooks)
        );

    public User? Find(string id) => database.Read(connection => connection.Select(Columns + " WHERE id = ?1", Read, id).FirstOrDefault());

    public List<User> All() => database.Read(connection => connection.Select(Columns, Read));

    public User Get(string id) => Find(id) ?? throw new RefusedException(ErrorCode.UserNotFound, "There is no such user.");

    /// <summary>Changes the name that others read. The login stays the same.</summary>
    public void Rename(string id, string name) =>
        database.Write(connection => connection.Execute("UPDATE users SET name = ?2 WHERE id = ?1", id, CheckName(name)));

    private static string CheckName(string name) =>
        UserText.Clean(name) is { Length: > 0 and <= MaxNameLength } clean
            ? clean
            : throw new RefusedException(ErrorCode.NotUnderstood, $"A name has 1 to {MaxNameLength} characters.");

    private User Make(SqliteConnection connection, string login, int looks)
    {
        var number = connection.Select("SELECT COUNT(*) + 1 FROM users", row => row.GetInt32(0))[0];
        var look = LookOf(number);
        var current = Math.Min(look, looks - 1);
        var name = CheckName(login == DefaultLogin ? (string?)JsonNode.Parse(catalogue.FirstLooks[look])!["name"] ?? login : login);
        var key = RandomNumberGenerator.GetHexString(32, lowercase: true);
        var user = new User($"user-{number}", name, number, key, FirstIcon(look));
        connection.Execute(
            "INSERT INTO users (id, name, number, device_key, current_look, login) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
            user.Id,
            user.Name,
            user.Number,
            user.DeviceKey,
            current,
            login
        );
        foreach (var (id, first) in catalogue.FirstLooks.Take(looks).Index())
            connection.Execute(
                "INSERT INTO looks VALUES (?1, ?2, json_set(?3, '$.id', ?2, '$.key', lower(hex(randomblob(16)))))",
                user.Id,
                id,
                id == current ? catalogue.FirstLooks[look] : first
            );
        wallet.Receive(user.Id, FirstCoins, "welcome");
        return user;
    }

    private int LookOf(int number) => (number - 1) % catalogue.FirstLooks.Count;

    private string FirstIcon(int look) => $"{address.Http}images/faces/{look}.png";

    private User Read(SqliteDataReader row)
    {
        var id = row.GetString(0);
        var number = row.GetInt32(2);
        var icon = row.IsDBNull(4) ? FirstIcon(LookOf(number)) : $"{address.Http}images/people/{id}/{row.GetString(4)}.png";
        return new User(id, row.GetString(1), number, row.GetString(3), icon);
    }
}
