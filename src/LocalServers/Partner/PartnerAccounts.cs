using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;

namespace Tesmira.LocalServers;

/// <param name="Folder">Where the received avatars are stored.</param>
internal sealed record PartnerAccount(string Name, string Folder);

/// <summary>The accounts of the partner platform. Only hashes of their tokens are stored.</summary>
[Schema(
    "partner-1",
    """
        CREATE TABLE partner_accounts (name TEXT PRIMARY KEY, folder TEXT NOT NULL, id_hash TEXT NOT NULL DEFAULT '') STRICT;
        CREATE TABLE partner_tokens (hash TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES partner_accounts (name)) STRICT;
        """
)]
internal sealed class PartnerAccounts(Database database)
{
    private readonly ConcurrentDictionary<string, string> _tickets = [];

    /// <summary>Creates the account if it is new. Returns a ticket for one token: addresses end up in logs, so they carry no token.</summary>
    public string SignIn(string name, string folder)
    {
        database.Write(connection =>
            connection.Execute("INSERT INTO partner_accounts (name, folder) VALUES (?1, ?2) ON CONFLICT DO UPDATE SET folder = ?2", name, folder)
        );
        var ticket = RandomNumberGenerator.GetHexString(32);
        _tickets[ticket] = name;
        return ticket;
    }

    /// <summary>Null for a ticket that is unknown or used.</summary>
    public string? IssueToken(string ticket)
    {
        if (!_tickets.TryRemove(ticket, out var name))
            return null;
        var token = RandomNumberGenerator.GetHexString(24, lowercase: true);
        database.Write(connection => connection.Execute("INSERT INTO partner_tokens VALUES (?1, ?2)", HashOf(token), name));
        return token;
    }

    /// <param name="token">Or a ticket, also within the help page's address: users paste it where no browser has opened that page.</param>
    public PartnerAccount? Find(string token) =>
        database
            .Read(connection =>
                connection.Select(
                    "SELECT name, folder FROM partner_accounts WHERE name = ?1 OR name IN (SELECT account FROM partner_tokens WHERE hash = ?2)",
                    row => new PartnerAccount(row.GetString(0), row.GetString(1)),
                    _tickets.GetValueOrDefault(token.Split("ticket=")[^1], ""),
                    HashOf(token)
                )
            )
            .FirstOrDefault();

    /// <summary>A user's avatars go to one account only.</summary>
    public bool IsLinkedElsewhere(PartnerAccount account, string idHash) =>
        database
            .Read(connection =>
                connection.Select("SELECT 1 FROM partner_accounts WHERE id_hash = ?1 AND name != ?2", _ => true, idHash, account.Name)
            )
            .Count > 0;

    public void Link(PartnerAccount account, string idHash) =>
        database.Write(connection => connection.Execute("UPDATE partner_accounts SET id_hash = ?2 WHERE name = ?1", account.Name, idHash));

    private static string HashOf(string token) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(token)));
}
