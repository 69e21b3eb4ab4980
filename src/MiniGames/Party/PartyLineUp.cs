namespace Tesmira.MiniGames;

/// <summary>The players of a game stand in one row, closer together than in a live, and the camera shows all of them.</summary>
public static class PartyLineUp
{
    /// <summary>How much further apart they stand in a narrow window, so that nobody hides half of their neighbour.</summary>
    private const float NarrowSpread = 1.35f;

    /// <summary>The wider the window, the more room there is between them for wings.</summary>
    private const float SpreadOfAspect = 1.25f;
    private const float MaxSpread = 2.25f;

    /// <summary>Half the distance between neighbours on the screen for a spread of 1, in units of a game's canvas of the usual height.</summary>
    private const float HalfStep = 31;
    private const float UsualHeight = 667;

    private const float MoveSeconds = 0.5f;
    private static readonly Vector3 CameraPosition = new(0, 1.5f, -3.2f);

    private static readonly Vector3[] Positions = [new(0.15f, 0, -0.15f), new(-0.15f, 0, -0.15f), new(0.43f, 0, -0.13f), new(-0.43f, 0, -0.13f)];
    public static readonly Vector3[] Angles = [new(0, -5, 0), new(0, 5, 0), new(0, -10, 0), new(0, 10, 0)];

    /// <summary>In half steps from the middle of the screen, for an even number of players.</summary>
    private static readonly int[] OnScreen = [-1, 1, -3, 3];

    /// <summary>It changes in steps, or everybody would walk about for as long as the window is resized.</summary>
    public static float Spread => Math.Clamp(MathF.Round(4 * SpreadOfAspect * App.Screen.Width / App.Screen.Height) / 4, NarrowSpread, MaxSpread);

    /// <summary>Where the row is on the screen, in units of a game's canvas: its middle from that of the canvas, and half the distance between neighbours.</summary>
    public static (float Middle, float HalfStep) RowOnScreen
    {
        get
        {
            var canvas = new Vector2(App.Screen.Width, App.Screen.Height) / LiveLayout.PixelsPerUnit;
            var aside = App.Scene.MainCamera?.LensShift.X ?? 0;
            return (aside * canvas.X / 2, HalfStep * Spread * canvas.Y / (UsualHeight * StageLens.Tallness));
        }
    }

    /// <summary>
    /// The row's middle is always in the same place: guests and viewers see through the owner's camera, but their windows may spread the row less.
    /// </summary>
    public static Vector3[] PositionsFor(int players)
    {
        // With one or three players, an outer position is empty.
        var taken = Positions.Take(Math.Max(1, players)).Select(static position => position.X).ToList();
        var middle = (taken.Min() + taken.Max()) / 2;
        return [.. Positions.Select(position => position with { X = (position.X - middle) * Spread })];
    }

    public static void LineUp(this CollabHelper stage, int players) =>
        stage.SetCustomTransforms(PositionsFor(players), Angles, MoveSeconds, ignorePosY: false);

    public static void ShowRow(this CollabHelper stage)
    {
        App.Scene.Get<StageLens>()?.KeepsWidth = true;
        stage.SetCameraPosition(CameraPosition, MoveSeconds);
    }

    /// <summary>Puts each of the row's elements below the player to whom it belongs.</summary>
    public static void PlaceUnderPlayers(SceneObject row, int players)
    {
        var (middle, halfStep) = RowOnScreen;
        foreach (var (index, element) in row.Children.Index())
            element.Rect.Position = element.Rect.Position with { X = middle + (OnScreen[index] + players % 2) * halfStep };
    }

    /// <summary>After the game, everybody goes back to where they stand in a live.</summary>
    public static void Disband(this CollabHelper stage)
    {
        App.Scene.Get<StageLens>()?.KeepsWidth = false;
        stage.ResetCustomTransforms(MoveSeconds);
        // At once: the lens does the movement.
        stage.ResetCameraToCollabDefault(0);
    }
}
