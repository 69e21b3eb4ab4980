/*
 * Defines the shape of each row that FishingTables reads from JSON, where constructor parameters
 * and required properties are the columns. Rows with a numeric id derive from FishingRow, which
 * lets Find and Get look them up. NamedRow adds names in two languages and makes the keys under
 * which FishingTables.Texts lists them. The replies send the same keys, so a key must be formed
 * here and nowhere else.
 */
namespace Tesmira.LocalServers;

// The rows of the fishing tables. The first lines of each table say what its columns mean.

internal abstract record FishingRow
{
    /// <summary>
    /// A row without an id fails when its table is read, because the JSON serializer enforces
    /// required members.
    /// </summary>
    public required int Id { get; init; }
}

/// <summary>A row with a name, and perhaps a line of text, in English and Japanese. Programs know both by their keys.</summary>
internal abstract record NamedRow : FishingRow
{
    public required string Name { get; init; }
    public required string NameJa { get; init; }
    /// <summary>
    /// May be null, in which case Texts lists nothing under TextKey.
    /// </summary>
    public string? Text { get; init; }
    public string? TextJa { get; init; }
    /// <summary>
    /// Spot 3 has the key location_name_3.
    /// </summary>
    public string NameKey => $"{Kind}_name_{Id}";
    public string TextKey => $"{Kind}_flavor_text_{Id}";

    /// <summary>
    /// Texts puts the keys of these rows into one dictionary, so each kind needs its own word. A
    /// new kind of row without an arm here would share the keys of the products.
    /// </summary>
    private string Kind =>
        this switch
        {
            FishRow => "fish",
            AreaRow => "area",
            SpotRow => "location",
            BoatRow => "ship",
            RodRow => "rod",
            ItemRow => "item",
            _ => "product",
        };
}

internal sealed record FishRow(int Rarity, string Shape, int Medals, int Cm, int Grams, string? Spots = null) : NamedRow
{
    /// <summary>
    /// Compares whole words, so a fish with the spots "1 12" lives at 1 and 12 but not at 2. A fish
    /// without spots lives nowhere and is listed only where it is the boss.
    /// </summary>
    public bool LivesAt(SpotRow spot) => (Spots ?? "").Split(' ').Contains($"{spot.Id}");
}

internal sealed record AreaRow(string Type, Reward Prize) : NamedRow;

/// <summary>
/// Boss is the id of a fish. Bet limits the bet that is suggested, while TopBet limits those that
/// may be chosen.
/// </summary>
internal sealed record SpotRow(int Area, int Level, int Boss, int Bet, int TopBet, int Boost, int Push) : NamedRow;

internal sealed record RarityRow(int Weight, double Chance, int Exp, int Gauge, int Resists, int TapMs, int Hp) : FishingRow
{
    /// <summary>Programs let the fish nibble three times as long as they are told.</summary>
    public float HitDuration => TapMs / 3f;
}

/// <summary>
/// Shapes and colors have a string as their id, so they are no FishingRow, and Find and Get don't
/// accept them.
/// </summary>
internal sealed record ShapeRow(string Id, string Size, float Scale, float Speed, string Attribute);

internal sealed record ColorRow(string Id, int Weight, double Factor);

internal sealed record BetRow(long Cost, int Level, double Ratio) : FishingRow;

/// <summary>
/// Exp is what it takes to leave this level: with 100 here, a gain of 130 leads to the next level
/// with 30 left. Angler picks the row by its position but the next one by its id, so the ids must
/// run from 1 without gaps, in order.
/// </summary>
internal sealed record LevelRow(int Exp, long Bank, long Invite, string Free, string Pass, bool Featured) : FishingRow
{
    /// <summary>
    /// Parsed once for each row, and the array itself is handed out. Writing to it would change the
    /// rewards for everybody.
    /// </summary>
    public Reward[] FreeRewards { get; } = Reward.ParseAll(Free);
    public Reward[] PassRewards { get; } = Reward.ParseAll(Pass);
}

internal sealed record BoatRow : NamedRow;

internal sealed record RodRow(int Level) : NamedRow;

internal sealed record ItemRow(string Use, int Effect, int Lasts, int Most, int MostInUse) : NamedRow;

/// <summary>How long a sale's limit holds; programs know it by its number.</summary>
internal enum SalePeriod
{
    /// <summary>
    /// The order sets the numbers 0, 1 and 2, so a new period belongs at the end. Tables can use
    /// the names, so renaming one affects them too.
    /// </summary>
    None,
    Day,
    Season,
}

internal sealed record ProductRow(int Shop, Reward Goods, string Payment, long Price, SalePeriod Sale, long SalePrice, int SaleLimit) : NamedRow;

/// <summary>
/// Login gifts are chosen by the position of the row and start again after the last one. For
/// invitations the id is the number of established invitations that earns the reward.
/// </summary>
internal sealed record RewardRow(Reward Reward) : FishingRow;

internal sealed record MissionRow(int Fish, int Count, Reward Reward) : FishingRow;

internal sealed record BannerRow(int Place, string Image, int Action, int Priority) : FishingRow;

internal sealed record PageRow(string Image, string Text, string TextJa) : FishingRow
{
    public string TextKey => $"how_to_play_{Id}";
}

/// <summary>
/// Filled by parameter name from the ids in the rules table, so a parameter and its rule must be
/// renamed together.
/// </summary>
internal sealed record FishingRules(
    long FirstMedals,
    long MostMedals,
    long ReceivableMedals,
    int BankSteps,
    int BankStepTime,
    long Lifeline,
    int CoinRate,
    int PassPrice,
    int MissExp,
    int MissGauge,
    int GaugePoints,
    double BossTime,
    double BossShare,
    int CollabMedals,
    int CollabGaugePercent,
    int CollabPoints,
    int BossCollabPoints,
    int InvitationsADay,
    int InvitedMedals,
    int StatusMost,
    int TeamBattleArea,
    double AnnounceTime,
    int Shadows,
    int ShadowsPerPlayer,
    double StayTime,
    double SpawnTime,
    double LureTime,
    float SeaLeft,
    float SeaRight,
    float SeaNear,
    float SeaFar,
    double FirstFishPays,
    double Smallest,
    double Largest,
    double BigShare,
    double GiantShare,
    double TapGrace,
    double ResistTime,
    double FightGrace,
    double ResendTime,
    double EventTime,
    double ResultTime,
    double CelebrationTime,
    double ChangeTime,
    double BossEntranceTime,
    double BattlePatience,
    double BattleLead,
    double BattleTime,
    double BattlePause,
    double BattleAbsence,
    double BattleFightTime,
    double BattleLuckTime,
    double BattleGaugeFactor,
    double BattleBossFactor,
    double BattleBossLeft,
    int BattleWinExp,
    int BattleLoseExp,
    int BattleScorePerExp,
    double BattleMemberBonus
);

/// <summary>
/// Get cuts the last three letters off the type's name for its message, so FishRow becomes "fish".
/// Names of row types must therefore end in Row.
/// </summary>
internal static class FishingRows
{
    /// <summary>
    /// Returns the first match in table order, or null. Callers use the null as an answer, as for
    /// the level after the last.
    /// </summary>
    public static T? Find<T>(this IEnumerable<T> rows, long id)
        where T : FishingRow => rows.FirstOrDefault(row => row.Id == id);

    /// <summary>Refuses the request that names a row which does not exist.</summary>
    public static T Get<T>(this IEnumerable<T> rows, long id)
        where T : FishingRow =>
        rows.Find(id) ?? throw new RefusedException(ErrorCode.NotFound, $"There is no {typeof(T).Name[..^3].ToLowerInvariant()} {id}.");
}
