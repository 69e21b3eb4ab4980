namespace Tesmira.LocalServers;

/// <summary>A change of a balance: positive for what was received, negative for what was paid.</summary>
internal sealed record Payment(DateTimeOffset Time, int Amount, string Reason);

/// <summary>
/// Everybody's coins, and whatever else can be spent: points and tickets are further currencies, named by their feature. Paying and handing over the
/// goods inside one <see cref="Database.Write{T}"/> does both or neither.
/// </summary>
[Schema(
    "wallet-1",
    """
        CREATE TABLE balances (
            user TEXT NOT NULL REFERENCES users (id), currency TEXT NOT NULL, amount INTEGER NOT NULL CHECK (amount >= 0),
            PRIMARY KEY (user, currency)) STRICT;
        CREATE TABLE payments (
            user TEXT NOT NULL REFERENCES users (id), currency TEXT NOT NULL, amount INTEGER NOT NULL, reason TEXT NOT NULL,
            time INTEGER NOT NULL) STRICT;
        CREATE INDEX payments_of_user ON payments (user, currency);
        INSERT INTO balances SELECT id, 'coin', MAX(coin, 0) FROM users;
        ALTER TABLE users DROP COLUMN coin;
        """
)]
internal sealed class Wallet(Database database, TimeProvider clock)
{
    public const string Coin = "coin";

    /// <summary>Clients read balances as 32-bit integers, so they are capped here.</summary>
    public const int MaxBalance = 999_999_999;

    public int Balance(string user, string currency = Coin) =>
        database.Read(connection =>
            connection
                .Select("SELECT amount FROM balances WHERE user = ?1 AND currency = ?2", row => row.GetInt32(0), user, currency)
                .FirstOrDefault()
        );

    /// <summary>Returns the new balance, or refuses with <paramref name="insufficientFundsCode"/> and changes nothing.</summary>
    /// <param name="reason">The feature, such as "gacha"; it is recorded in the user's history.</param>
    /// <param name="insufficientFundsText">The key of the text that the user then reads.</param>
    public int Pay(
        string user,
        long amount,
        string reason,
        string currency = Coin,
        ErrorCode insufficientFundsCode = ErrorCode.CannotPay,
        string insufficientFundsText = "host_coins_not_enough"
    ) =>
        Change(
            user,
            currency,
            reason,
            oldBalance =>
                Checked(amount) <= oldBalance
                    ? oldBalance - amount
                    : throw new RefusedException(insufficientFundsCode, "The user cannot afford this.", insufficientFundsText)
        );

    /// <summary>Returns the new balance.</summary>
    public int Receive(string user, long amount, string reason, string currency = Coin) =>
        Change(user, currency, reason, oldBalance => oldBalance + Math.Min(Checked(amount), MaxBalance));

    /// <summary>For journeys and developers.</summary>
    public int Set(string user, long amount, string currency = Coin) => Change(user, currency, "command", _ => Checked(amount));

    /// <summary>The newest first.</summary>
    public IReadOnlyList<Payment> History(string user, int maxCount, string currency = Coin) =>
        database.Read(connection =>
            connection.Select(
                "SELECT time, amount, reason FROM payments WHERE user = ?1 AND currency = ?2 ORDER BY rowid DESC LIMIT ?3",
                row => new Payment(DateTimeOffset.FromUnixTimeMilliseconds(row.GetInt64(0)), row.GetInt32(1), row.GetString(2)),
                user,
                currency,
                maxCount
            )
        );

    private static long Checked(long amount) =>
        amount >= 0 ? amount : throw new RefusedException(ErrorCode.NotUnderstood, "An amount is never negative.");

    private int Change(string user, string currency, string reason, Func<int, long> change) =>
        database.Write(connection =>
        {
            var oldBalance = Balance(user, currency);
            var newBalance = (int)Math.Min(change(oldBalance), MaxBalance);
            if (newBalance == oldBalance)
                return newBalance;
            connection.Execute("INSERT OR REPLACE INTO balances VALUES (?1, ?2, ?3)", user, currency, newBalance);
            connection.Execute(
                "INSERT INTO payments VALUES (?1, ?2, ?3, ?4, ?5)",
                user,
                currency,
                newBalance - oldBalance,
                reason,
                clock.GetUtcNow().ToUnixTimeMilliseconds()
            );
            return newBalance;
        });
}
