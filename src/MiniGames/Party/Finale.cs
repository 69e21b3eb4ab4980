namespace Tesmira.MiniGames;

/// <summary>What players get at the end of a game: their places, and the winners sparklers to hold and confetti behind the row of players.</summary>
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

    /// <summary>The place with this many points, counted from 1 and shared in a tie; 0 if nobody has any points, or nobody has played along.</summary>
    public static int PlaceOf(int points, IReadOnlyCollection<int> all) =>
        all.Count > 1 && all.Any(static other => other > 0) ? 1 + all.Count(other => other > points) : 0;

    /// <summary>Until it is cancelled.</summary>
    public static void Celebrate(this GiftProps props, IEnumerable<string?> winners, CancellationToken cancel)
    {
        cancel.Register(() => props.Remove(HandHeldFireworks, CelebrationCracker, BigCracker));
        props.HoldSparklers(winners);
        props.PopConfetti(cancel);
    }

    /// <summary>Over the whole width, from where it falls through the picture.</summary>
    public static void PopConfetti(this GiftProps props, CancellationToken cancel)
    {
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
