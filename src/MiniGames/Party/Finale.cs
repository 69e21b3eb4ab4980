namespace Tesmira.MiniGames;

/// <summary>What a game's winners get: poppers and sparklers on both sides of the stage.</summary>
public static class Finale
{
    /// <summary>Outwards, or the confetti would hide the players.</summary>
    private const float CrackerTilt = 40;

    /// <summary>How much further out poppers are in a wide window, which has room for their confetti beside the players.</summary>
    private const float WideDistance = 0.5f;

    private const int HandHeldFireworks = 475;
    private const int CelebrationCracker = 1021;
    private const int BigCracker = 1022;

    /// <summary>Those on the right. The upper sparkler stands beside the players; further in it would hide one of four faces.</summary>
    private static readonly (int GiftId, Vector3 Position)[] Effects =
    [
        (HandHeldFireworks, new(0.2f, 0.9f, 0.425f)),
        (HandHeldFireworks, new(0.52f, 1.3f, 0.4f)),
        (BigCracker, new(0.0225f, 0.84f, 0.3f)),
        (BigCracker, new(0.0675f, 0.86f, 0.275f)),
        (BigCracker, new(0.1125f, 0.84f, 0.3f)),
        (CelebrationCracker, new(0.1575f, 0.86f, 0.275f)),
        (CelebrationCracker, new(0.2025f, 0.84f, 0.3f)),
    ];

    /// <summary>Until it is cancelled.</summary>
    public static void Celebrate(this GiftProps props, CancellationToken cancel)
    {
        cancel.Register(() => props.Remove(HandHeldFireworks, CelebrationCracker, BigCracker));
        foreach (var (giftId, place) in Effects)
        {
            var isHeld = giftId == HandHeldFireworks;
            var position = place with
            {
                X =
                    isHeld ? place.X * PartyLineUp.Spread
                    : PartyLineUp.IsWide ? place.X + WideDistance
                    : place.X,
            };
            props.PlaceAfterRandomDelay(1, giftId, position, isHeld ? new(0, 180, 0) : new(-10, 0, -CrackerTilt), cancel);
            props.PlaceAfterRandomDelay(1, giftId, position with { X = -position.X }, isHeld ? default : new(-10, 0, CrackerTilt), cancel);
        }
    }
}
