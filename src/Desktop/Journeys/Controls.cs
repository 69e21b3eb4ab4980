namespace Tesmira.Desktop;

/// <summary>Finds the controls that a tap could reach now.</summary>
internal static class Controls
{
    /// <summary>From the bottom up, and from left to right at the same height.</summary>
    public static SceneObject[] InReach() =>
        [
            .. App
                .Scene.GetAll<Control>()
                .Where(static control => control.CanInteract && IsOnTop(control.Owner))
                .Select(static control => control.Owner)
                .OrderBy(static control => (MiddleOf(control).Y, MiddleOf(control).X)),
        ];

    public static Vector2 MiddleOf(SceneObject element) => element.Rect.ToScreen(element.Rect.Area.Center);

    private static bool IsOnTop(SceneObject element)
    {
        var middle = MiddleOf(element);
        var hits = new List<SceneObject>();
        if (new Rect(0, 0, App.Screen.Width, App.Screen.Height).Contains(middle))
            App.Ui.Hit(middle, hits);
        return hits is [var top, ..] && top.IsBelow(element);
    }
}
