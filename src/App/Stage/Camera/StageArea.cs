namespace Tesmira.Features;

/// <summary>Marks the part of a window that is free for the avatar.</summary>
public sealed class StageArea : Component
{
    private const float Margin = 16;

    /// <summary>With less room beside the panel, the avatar would be smaller there than above it.</summary>
    private const float MinWidthBesidePanel = 270;

    /// <summary>The area ends where this panel begins: above it in a narrow window, at its left in a wide one.</summary>
    [Authored]
    private readonly SceneObject? _panel;

    /// <summary>Whether the area is all that is seen of the stage. A camera that glides there would show half an avatar at first.</summary>
    [Authored]
    private readonly bool _isPicture;

    /// <summary>Whether the panel is about something else than the avatar, who only makes way for it.</summary>
    [Authored]
    private readonly bool _onlyMoves;

    /// <summary>What the front panel leaves free of the screen, in render pixels. Null without a panel, and where it covers the scene anyway.</summary>
    public static Rect? BesidePanel =>
        App.Scene.Get<StageArea>() is { HasPanel: true } front && front.OnScreen() is { Width: > 0 } area ? area : null;

    /// <summary>The front panel, in render pixels; without a size if there is none.</summary>
    public static Rect Panel => App.Scene.Get<StageArea>() is { _panel: not null } front ? front._panel.Rect.OnScreen() : default;

    /// <summary>Where the front panel begins at the right, in render pixels; the right edge of the screen if it lies below the stage or there is none.</summary>
    public static float SidePanelLeft =>
        BesidePanel is { } free && App.Scene.Get<StageArea>()!._panel!.Rect.OnScreen().X is var left && left >= free.Max.X ? left : App.Screen.Width;

    /// <summary>Beside the panel, the place of the chat at the window's left edge stays free, too, as far as the avatar has room.</summary>
    [Authored]
    public float Left { get; set; } = Margin;

    public bool IsPicture => _isPicture;

    /// <summary>Whether the avatar may not become larger than without the panel.</summary>
    public bool OnlyMoves => _onlyMoves;

    /// <summary>Whether a panel covers the rest.</summary>
    public bool HasPanel => _panel != null;

    /// <summary>The X at which a message lies in the middle of the window, or as far left of it as the front panel demands.</summary>
    public static float FindMiddleFor(SceneObject message)
    {
        if (BesidePanel is not { } free)
            return 0;
        var window = message.Parent!.Rect;
        var end = window.FromScreen(free.Max).X - window.Area.Center.X;
        return Math.Min(0, end - message.Rect.Area.Width / 2);
    }

    /// <summary>In render pixels; without a size before the first layout.</summary>
    /// <param name="neededWidth">What those on stage need beside the panel. They would rather stand behind the chat than become smaller.</param>
    public Rect OnScreen(float neededWidth = 0)
    {
        var area = Owner.Rect.OnScreen();
        if (_panel == null)
            return area;
        var window = Owner.Parent!.Rect;
        var pixelsPerUnit = window.OnScreen().Width / window.Area.Width;
        var corner = window.ToScreen(window.Area.Min + new Vector2(Margin, Margin));
        var end = _panel.Rect.OnScreen().X - Margin * pixelsPerUnit;
        var roomiestStart = end - MinWidthBesidePanel * pixelsPerUnit;
        if (roomiestStart < corner.X)
            return area;
        var start = Math.Min(roomiestStart, corner.X + (Left - Margin) * pixelsPerUnit);
        start = Math.Clamp(end - neededWidth, corner.X, start);
        return new Rect(start, corner.Y, end - start, area.Max.Y - corner.Y);
    }
}
