/*
 * Stores the gifts given in each live and remembers which requests were paid, so that a request
 * sent twice is charged once. Buy records the request, charges the wallet and calls Give, all in
 * one database write; Give can also be called alone and charges nothing. Give numbers a live's
 * gifts upward from 1, and After and Find read them back by that number.
 */
namespace Tesmira.LocalServers;

/// <param name="Number">Counts from 1 within its live.</param>
internal sealed record ReceivedGift(int Number, int GiftId, string Sender, string SenderName);

/// <summary>The gifts that lives have received, and the orders that paid for them.</summary>
[Schema(
    "gifts-1",
    """
        CREATE TABLE received_gifts (
            live INTEGER NOT NULL REFERENCES lives (id), number INTEGER NOT NULL, gift INTEGER NOT NULL,
            sender TEXT NOT NULL REFERENCES users (id), sender_name TEXT NOT NULL, PRIMARY KEY (live, number)) STRICT;
        CREATE TABLE gift_orders (sender TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, PRIMARY KEY (sender, request)) STRICT;
        """
)]
internal sealed class ReceivedGifts(Database database, Wallet wallet)
{
    /// <summary>Whether this request has been paid.</summary>
    public bool HasOrdered(User sender, string requestId) =>
        database
            .Read(connection =>
                connection.Select("SELECT 1 FROM gift_orders WHERE sender = ?1 AND request = ?2", static _ => true, sender.Id, requestId)
            )
            .Count > 0;

    /// <summary>Pays and gives, or does neither.</summary>
    /// <returns>False when the sender has made this request before.</returns>
    public bool Buy(int live, User sender, GiftKind kind, int amount, string requestId) =>
        database.Write(connection =>
        {
            // The primary key turns a repeated request into zero changed rows. A refusal in a
            // later step undoes this row too, so the same request can be sent again.
            if (connection.Execute("INSERT OR IGNORE INTO gift_orders VALUES (?1, ?2)", sender.Id, requestId) == 0)
                return false;
            // The cast comes before the multiplication: 50,000 coins times 50,000 is
            // 2,500,000,000, too much for an int.
            wallet.Pay(sender.Id, (long)kind.Coins * amount, "gift");
            Give(live, sender, kind, amount);
            return true;
        });

    public void Give(int live, User sender, GiftKind kind, int amount) =>
        database.Write(connection =>
        {
            // In a live without gifts MAX is null, so the first number is 1. After number 7, an
            // amount of 3 adds 8, 9 and 10.
            for (var i = 0; i < amount; i++)
                connection.Execute(
                    "INSERT INTO received_gifts SELECT ?1, COALESCE(MAX(number), 0) + 1, ?2, ?3, ?4 FROM received_gifts WHERE live = ?1",
                    live,
                    kind.Id,
                    sender.Id,
                    sender.Name
                );
        });

    /// <param name="limit">Less than 1 for all.</param>
    public List<ReceivedGift> After(int live, int number, int limit) =>
        database.Read(connection =>
            connection.Select(
                "SELECT number, gift, sender, sender_name FROM received_gifts WHERE live = ?1 AND number > ?2 ORDER BY number LIMIT ?3",
                row => new ReceivedGift(row.GetInt32(0), row.GetInt32(1), row.GetString(2), row.GetString(3)),
                live,
                number,
                limit > 0 ? limit : -1
            )
        );

    /// <summary>
    /// When this number doesn't exist, After returns the next higher gift, hence the comparison.
    /// </summary>
    public ReceivedGift? Find(int live, int number) => After(live, number - 1, 1).Find(gift => gift.Number == number);
}
