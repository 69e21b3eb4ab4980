/*
 * Draws prizes for payment, records each of them, and later lets the user swap them for other
 * colours. Draw does everything in one write: pay, roll, hand over prizes and bonuses, then store
 * a row for the draw and one for each prize. A draw that leaves colours to choose is stored as
 * unsettled; Unsettled offers it again until Settle closes it. Each prize row keeps both the drawn
 * id and the kept id, from which Settle recognises draws and retries and decides whether an item
 * is still owned.
 */
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>
/// Ids of prizes: the drawn one and the one to keep. Equal ids mean that the drawn colour stays.
/// Settle relies on records comparing by value.
/// </summary>
internal sealed record Exchange(int From, int To);

/// <summary>
/// Everybody's draws. A prize is owned from the moment it is paid; choosing another colour later only swaps it. So if the program or the servers
/// crash in between, nothing is lost, and the choice is offered again.
/// </summary>
[Schema(
    "gacha-1",
    """
        CREATE TABLE gacha_draws (
            id INTEGER PRIMARY KEY, user TEXT NOT NULL REFERENCES users (id), gacha INTEGER NOT NULL, settled INTEGER NOT NULL) STRICT;
        CREATE INDEX gacha_draws_of_user ON gacha_draws (user);
        CREATE TABLE gacha_prizes (
            draw INTEGER NOT NULL REFERENCES gacha_draws (id), place INTEGER NOT NULL, drawn INTEGER NOT NULL, kept INTEGER NOT NULL,
            duplicated INTEGER NOT NULL, guarantee INTEGER NOT NULL, PRIMARY KEY (draw, place)) STRICT;
        """
)]
internal sealed class GachaDraws(
    Database database,
    GachaCatalogue catalogue,
    GachaPayments payments,
    Wallet wallet,
    OwnedItems items,
    Chance chance,
    Texts texts
)
{
    /// <summary>
    /// Yields one row for each prize, not for each draw, so a draw of ten counts as ten. Callers
    /// append further conditions from ?2 on.
    /// </summary>
    private const string PrizesOfUser = "FROM gacha_prizes JOIN gacha_draws ON id = draw WHERE user = ?1";

    /// <summary>How many prizes the user has drawn, on either body.</summary>
    public int Count(string user, Gacha gacha) =>
        database.Read(connection =>
            // The last digit of a gacha's id stands for the body.
            connection.Select($"SELECT COUNT(*) {PrizesOfUser} AND gacha / 10 = ?2", row => row.GetInt32(0), user, gacha.Number)[0]
        );

    public bool HasDrawn(string user) =>
        database.Read(connection => connection.Select("SELECT 1 FROM gacha_draws WHERE user = ?1 LIMIT 1", static _ => true, user).Count > 0);

    /// <summary>Pays, draws and hands over prizes and bonuses, or does nothing at all.</summary>
    public Api.GachaDrawResponse Draw(string user, Gacha gacha, int gachaId, GachaPrice? price, long seenAmount) =>
        database.Write(connection =>
        {
            // Comes first, so that a refused payment ends the draw before anything is given. The
            // code below takes the price as present, so Pay must not return normally when it is
            // null.
            payments.Pay(user, gacha.Group, price, seenAmount, ErrorCode.GachaCannotPay);
            var before = Count(user, gacha);
            // With 20 prizes before and a price for 10, this is 30, and the loop below numbers its
            // prizes 21 to 30. Guarantees and bonuses go by these numbers.
            var reply = new Api.GachaDrawResponse { UserDrawCount = before + price!.Times };
            foreach (var (index, roll) in Odds.Rolls(chance.Next("gacha"), price.Times).Index())
            {
                var number = before + 1 + index;
                var prize = gacha.Draw(number, roll);
                // Ownership must be asked before Give below, or every prize would look like a
                // duplicate. As prizes are given one by one, a second copy within the same draw is
                // marked as duplicated too.
                reply.GachaResult.Add(
                    new Api.GachaResultItem
                    {
                        ItemId = prize.Id,
                        Duplicated = items.Has(user, prize.ColoredItem),
                        GuaranteeType = gacha.Guarantees.GetValueOrDefault(number),
                    }
                );
                items.Give(user, prize.ColoredItem);
            }
            // Takes the bonuses whose threshold this draw crosses. Going from 20 to 30, a bonus at
            // 30 is given, but one at 20 is not, since it belongs to the draw that reached 20.
            foreach (var bonus in gacha.Bonuses.Where(bonus => bonus.Draws > before && bonus.Draws <= reply.UserDrawCount))
            {
                Give(user, bonus);
                reply.GachaBonusItems.Add(new Api.GachaAcquiredBonusItem { ItemId = bonus.Id });
            }
            // Has to follow the gifts above, because the groups depend on what the user owns with
            // this draw included.
            reply.GachaExchangeGroups.AddRange(gacha.ExchangeGroups(reply.GachaResult, item => items.Has(user, item)));
            // With no groups there is nothing to choose, so the draw is stored as settled at once
            // and is never offered.
            var draw = connection.Select(
                "INSERT INTO gacha_draws VALUES (NULL, ?1, ?2, ?3) RETURNING id",
                row => row.GetInt64(0),
                user,
                gachaId,
                reply.GachaExchangeGroups.Count == 0
            )[0];
            // The drawn id fills both "drawn" and "kept", so a prize counts as kept in its own
            // colour until Settle changes it. Places count from 0 in the order of the result, and
            // Settle finds the rows by them.
            foreach (var (place, item) in reply.GachaResult.Index())
                connection.Execute(
                    "INSERT INTO gacha_prizes VALUES (?1, ?2, ?3, ?3, ?4, ?5)",
                    draw,
                    place,
                    item.ItemId,
                    item.Duplicated,
                    (int)item.GuaranteeType
                );
            return reply;
        });

    /// <summary>The oldest draw whose colours are still to be chosen; null when there is none. Meanwhile another draw may have brought the rest of them.</summary>
    public Api.GachaUndeterminedItemListResponse? Unsettled(User user) =>
        database.Read(connection =>
            (
                from draw in DrawsOf(connection, user.Id, settled: false)
                let drawn = draw.Prizes.ConvertAll(static prize => prize.Drawn)
                let groups = draw.Gacha.ExchangeGroups(drawn, item => items.Has(user.Id, item)).ToList()
                where groups.Count > 0
                select new Api.GachaUndeterminedItemListResponse
                {
                    // The last digit of the id picks the body: gacha 12 has the ids 121 for F001
                    // and 122 for M001.
                    Original = GachaCatalogue.BodyOf(draw.GachaId),
                    GachaItems = { draw.Gacha.ItemsFor(user, texts) },
                    GachaResult = { drawn },
                    GachaExchangeGroups = { groups },
                }
            ).LastOrDefault()
        );

    /// <param name="exchanges">One for each prize of a draw, in its order. A retry with the same exchanges does nothing.</param>
    public void Settle(string user, IReadOnlyList<Exchange> exchanges) =>
        database.Write(connection =>
        {
            // The request names no draw, so it is found by its drawn ids in their order. Of two
            // unsettled draws with the same prizes, the newer is taken. Draws whose gacha is no
            // longer in the catalogue are not found.
            var draw = DrawsOf(connection, user, settled: false)
                .FirstOrDefault(draw => draw.Exchanges.Select(exchange => exchange.From).SequenceEqual(exchanges.Select(exchange => exchange.From)));
            // A retry is recognised only if the kept ids match as well. The same prizes with a
            // different choice fall through to the refusal below.
            if (draw is null && DrawsOf(connection, user, settled: true).Any(settledDraw => settledDraw.Exchanges.SequenceEqual(exchanges)))
                return;
            var prizes =
                draw?.Gacha.Prizes.ToDictionary(prize => prize.Id)
                ?? throw new RefusedException(ErrorCode.NotUnderstood, "No such draw waits for its colours.");
            // Index runs before the filter, so each place still matches its row: if only the third
            // of three exchanges changes a colour, its place is 2.
            foreach (var (place, (from, to)) in exchanges.Index().Where(exchange => exchange.Item.From != exchange.Item.To))
            {
                // Ids 1201 and 1203 are colours of kind 12 and may be swapped; 1201 and 1301 may
                // not. Earlier exchanges of the loop may have been carried out by now, so a
                // refusal counts on the surrounding write to undo them.
                if (!prizes.TryGetValue(from, out var drawn) || !prizes.TryGetValue(to, out var wanted) || wanted.Kind != drawn.Kind)
                    throw new RefusedException(ErrorCode.NotUnderstood, "An item is exchanged only for another of its colours.");
                connection.Execute("UPDATE gacha_prizes SET kept = ?3 WHERE draw = ?1 AND place = ?2", draw.Id, place, to);
                items.Give(user, wanted.ColoredItem);
                // The row was updated above, so it no longer counts here. A user who drew the same
                // colour twice and swaps one copy still has a row that keeps it, and the item
                // stays; swapping the second copy takes it away.
                if (connection.Select($"SELECT 1 {PrizesOfUser} AND kept = ?2", _ => true, user, from).Count == 0)
                    items.Take(user, drawn.ColoredItem);
            }
            // Runs even if no colour was changed, since keeping everything is a choice too.
            connection.Execute("UPDATE gacha_draws SET settled = 1 WHERE id = ?1", draw.Id);
        });

    private void Give(string user, Bonus bonus)
    {
        // Anything but an avatar item goes to the wallet. Types other than coins and tickets are
        // booked under the name of their enum value.
        if (bonus.Type == Api.GachaBonusItemType.AvatarItem)
            items.Give(user, bonus.ColoredItem);
        else
            wallet.Receive(
                user,
                bonus.Amount,
                "gacha",
                bonus.Type switch
                {
                    Api.GachaBonusItemType.Coin => Wallet.Coin,
                    Api.GachaBonusItemType.Ticket => GachaPayments.Ticket,
                    _ => $"{bonus.Type}",
                }
            );
    }

    /// <summary>The newest first.</summary>
    private IEnumerable<StoredDraw> DrawsOf(SqliteConnection connection, string user, bool settled) =>
        from draw in connection.Select(
            "SELECT id, gacha FROM gacha_draws WHERE user = ?1 AND settled = ?2 ORDER BY id DESC",
            row => (Id: row.GetInt64(0), Gacha: row.GetInt32(1)),
            user,
            settled
        )
        let gacha = catalogue.Find(draw.Gacha)
        where gacha is not null
        select new StoredDraw(
            draw.Id,
            draw.Gacha,
            gacha,
            connection.Select("SELECT drawn, duplicated, guarantee, kept FROM gacha_prizes WHERE draw = ?1 ORDER BY place", ReadPrize, draw.Id)
        );

    /// <summary>
    /// Reads by position, so it must match the column order of the SELECT in DrawsOf.
    /// </summary>
    private static (Api.GachaResultItem Drawn, int Kept) ReadPrize(SqliteDataReader row) =>
        (
            new()
            {
                ItemId = row.GetInt32(0),
                Duplicated = row.GetBoolean(1),
                GuaranteeType = (Api.GachaRarityGuaranteeType)row.GetInt32(2),
            },
            row.GetInt32(3)
        );

    /// <summary>
    /// GachaId includes the digit for the body, which Gacha, shared by both bodies, does not tell.
    /// </summary>
    private sealed record StoredDraw(long Id, int GachaId, Gacha Gacha, List<(Api.GachaResultItem Drawn, int Kept)> Prizes)
    {
        /// <summary>
        /// Before settling, both ids of each pair are equal; afterwards they show the user's
        /// choice, which is what a retry is compared with.
        /// </summary>
        public IEnumerable<Exchange> Exchanges => Prizes.Select(prize => new Exchange((int)prize.Drawn.ItemId, prize.Kept));
    }
}
