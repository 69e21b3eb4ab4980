namespace Tesmira.MiniGames;

/// <summary>Where the players of a party game stand: in one row, and closer together than in a live.</summary>
public static class PartyLineUp
{
    /// <summary>How much further apart they stand, so that each is above their own label and nobody hides half of their neighbour.</summary>
    private const float WideSpread = 1.5f;
    private const float NarrowSpread = 1.35f;

    public static readonly Vector3[] Positions = [new(0.15f, 0, -0.15f), new(-0.15f, 0, -0.15f), new(0.43f, 0, -0.13f), new(-0.43f, 0, -0.13f)];
    public static readonly Vector3[] Angles = [new(0, -5, 0), new(0, 5, 0), new(0, -10, 0), new(0, 10, 0)];

    public static bool IsWide => App.Screen.Width > App.Screen.Height;
    public static float Spread => IsWide ? WideSpread : NarrowSpread;

    public static Vector3[] SpreadPositions => [.. Positions.Select(static position => position with { X = position.X * Spread })];
}
