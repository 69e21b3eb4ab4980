namespace Tesmira.LocalServers;

/// <param name="Status">As the view reads it: 0 for none, 1 for a campaign, 2 for a first-time sale.</param>
/// <param name="EndTime">When a first-time sale ends, in seconds since 1970; otherwise 0.</param>
/// <param name="Tickets">How many gacha tickets come with a pack of coins.</param>
internal sealed record CoinSale(int Status, long EndTime, int Tickets);

/// <summary>Coins come with gacha tickets: a user's first pack on their first day, and every pack at weekends.</summary>
[Schema("coin-sales-1", "CREATE TABLE first_sales (user TEXT PRIMARY KEY REFERENCES users (id), ends INTEGER NOT NULL) STRICT")]
[Schema(
    "coin-sales-2",
    "CREATE TABLE coin_orders (user TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, PRIMARY KEY (user, request)) STRICT"
)]
internal sealed class CoinSales(Database database, Wallet wallet, TimeProvider clock)
{
    /// <summary>Begins the user's first-time sale, which lasts a day, unless they have had it.</summary>
    public void BeginFirstSale(string user) =>
        database.Write(connection =>
            connection.Execute("INSERT OR IGNORE INTO first_sales VALUES (?1, ?2)", user, clock.GetUtcNow().AddDays(1).ToUnixTimeSeconds())
        );

    /// <summary>Only reads, since it is called each time the coins are shown, which must work on a full disk.</summary>
    public CoinSale For(string user)
    {
        var now = clock.GetUtcNow();
        var ends = database
            .Read(connection => connection.Select("SELECT ends FROM first_sales WHERE user = ?1", row => row.GetInt64(0), user))
            .FirstOrDefault();
        return now.ToUnixTimeSeconds() < ends ? new(2, ends, 3)
            : now.DayOfWeek is DayOfWeek.Saturday or DayOfWeek.Sunday ? new(1, 0, 1)
            : new(0, 0, 0);
    }

    /// <summary>Adds the coins of an order and the tickets that come with them. Returns the new balance.</summary>
    /// <param name="request">The order's id, which a retry after a lost response repeats; empty for an order that is never retried.</param>
    /// <param name="shownTickets">How many tickets the user was promised; null if they weren't told.</param>
    public int Buy(string user, int coins, string request, int? shownTickets) =>
        database.Write(connection =>
        {
            if (request != "" && connection.Execute("INSERT OR IGNORE INTO coin_orders VALUES (?1, ?2)", user, request) == 0)
                return wallet.Balance(user);
            var tickets = For(user).Tickets;
            if ((shownTickets ?? tickets) != tickets)
                throw new RefusedException(ErrorCode.PriceChanged, "The sale has changed.");
            wallet.Receive(user, tickets, "purchase", GachaPayments.Ticket);
            connection.Execute("UPDATE first_sales SET ends = 0 WHERE user = ?1", user);
            return wallet.Receive(user, coins, "purchase");
        });
}
