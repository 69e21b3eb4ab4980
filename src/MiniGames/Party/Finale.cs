namespace Tesmira.MiniGames;

/// <summary>What a game's winners get: sparklers to hold, and confetti behind the row of players.</summary>
public static class Finale
{
    /// <summary>The depth at which poppers pop: in front of the players, their confetti would hide faces.</summary>
    public const float BehindPlayers = 2;

    /// <summary>Outwards, so that the confetti fills the whole width.</summary>
    private const float PopperTilt = 25;

    private const int HandHeldFireworks = 475;
    private const int CelebrationCracker = 1021;
    private const int BigCracker = 1022;

    /// <summary>Out of the fist that holds it, on the side of the thumb.</summary>
    private static readonly Vector3 SparklerAngles = new(90, 0, 0);

    /// <summary>Those on the right, at the height of the shoulders that hide them.</summary>
    private static readonly (int GiftId, Vector3 Position)[] Poppers =
    [
        (BigCracker, new(0.1f, 1.1f, BehindPlayers)),
        (BigCracker, new(0.15f, 1.12f, BehindPlayers)),
        (BigCracker, new(0.2f, 1.1f, BehindPlayers)),
        (CelebrationCracker, new(0.25f, 1.12f, BehindPlayers)),
        (CelebrationCracker, new(0.3f, 1.1f, BehindPlayers)),
    ];

    /// <summary>Until it is cancelled.</summary>
    public static void Celebrate(this GiftProps props, IEnumerable<string?> winners, CancellationToken cancel)
    {
        cancel.Register(() => props.Remove(HandHeldFireworks, CelebrationCracker, BigCracker));
        props.HoldSparklers(winners);
        foreach (var (giftId, position) in Poppers)
        {
            props.PlaceAfterRandomDelay(1, giftId, position, new(0, 0, -PopperTilt), cancel);
            props.PlaceAfterRandomDelay(1, giftId, position with { X = -position.X }, new(0, 0, PopperTilt), cancel);
        }
    }

    public static void HoldSparklers(this GiftProps props, IEnumerable<string?> players)
    {
        foreach (var player in players)
            props.Wear(HandHeldFireworks, player, Bone.AccRightPalm, SparklerAngles);
    }
}
