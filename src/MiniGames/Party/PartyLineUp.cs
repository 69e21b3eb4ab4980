namespace Tesmira.MiniGames;

/// <summary>Where the players of a party game stand: in one row, and closer together than in a live.</summary>
public static class PartyLineUp
{
    public static readonly Vector3[] Positions = [new(0.15f, 0, -0.15f), new(-0.15f, 0, -0.15f), new(0.43f, 0, -0.13f), new(-0.43f, 0, -0.13f)];
    public static readonly Vector3[] Angles = [new(0, -5, 0), new(0, 5, 0), new(0, -10, 0), new(0, 10, 0)];
}
