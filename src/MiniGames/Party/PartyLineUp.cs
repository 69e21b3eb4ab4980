namespace Tesmira.MiniGames;

/// <summary>The players of a game stand in one row, closer together than in a live, and the camera shows all of them.</summary>
public static class PartyLineUp
{
    /// <summary>How much further apart they stand, so that each is above their own label and nobody hides half of their neighbour.</summary>
    private const float WideSpread = 1.5f;
    private const float NarrowSpread = 1.35f;

    private const float MoveSeconds = 0.5f;
    private static readonly Vector3 CameraPosition = new(0, 1.5f, -3.2f);

    public static readonly Vector3[] Positions = [new(0.15f, 0, -0.15f), new(-0.15f, 0, -0.15f), new(0.43f, 0, -0.13f), new(-0.43f, 0, -0.13f)];
    public static readonly Vector3[] Angles = [new(0, -5, 0), new(0, 5, 0), new(0, -10, 0), new(0, 10, 0)];

    public static bool IsWide => App.Screen.Width > App.Screen.Height;
    public static float Spread => IsWide ? WideSpread : NarrowSpread;

    public static Vector3[] SpreadPositions => [.. Positions.Select(static position => position with { X = position.X * Spread })];

    public static void LineUp(this CollabHelper stage) => stage.SetCustomTransforms(SpreadPositions, Angles, MoveSeconds, ignorePosY: false);

    /// <summary>Centres the camera on the players.</summary>
    public static void ShowRow(this CollabHelper stage, int players)
    {
        App.Scene.Get<StageLens>()?.KeepsWidth = true;
        stage.SetCameraPosition(CameraPosition with { X = -MiddleOf(players) }, MoveSeconds);
    }

    /// <summary>After the game, everybody goes back to where they stand in a live.</summary>
    public static void Disband(this CollabHelper stage)
    {
        App.Scene.Get<StageLens>()?.KeepsWidth = false;
        stage.ResetCustomTransforms(MoveSeconds);
        // At once: the lens does the movement.
        stage.ResetCameraToCollabDefault(0);
    }

    /// <summary>The middle of the row: with one or three players, an outer position is empty. The stage's X axis is reversed.</summary>
    public static float MiddleOf(int players)
    {
        var taken = SpreadPositions.Take(players).Select(static position => position.X).ToList();
        return (taken.Min() + taken.Max()) / 2;
    }
}
