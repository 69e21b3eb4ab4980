namespace Tesmira.Features;

/// <summary>Marks the part of a window that is free for the avatar.</summary>
public sealed class StageArea : Component
{
    private const float PanelWidth = 375;
    private const float Margin = 16;

    /// <summary>With less room beside the panel, the avatar would be smaller there than above it.</summary>
    private const float MinWidthBesidePanel = 270;

    /// <summary>Whether the area ends where a panel begins: above it in a narrow window, at its left in a wide one.</summary>
    [Authored]
    private readonly bool _hasPanel;

    /// <summary>What else stays free beside the panel: the place of the chat, at the window's left edge.</summary>
    [Authored]
    private readonly float _left = Margin;

    /// <summary>In render pixels; without a size before the first layout.</summary>
    public Rect OnScreen()
    {
        var area = Owner.Rect.OnScreen();
        var window = Owner.Parent!.Rect;
        var right = window.Area.Width - PanelWidth - Margin;
        if (!_hasPanel || right - _left < MinWidthBesidePanel)
            return area;
        var min = window.ToScreen(window.Area.Min + new Vector2(_left, Margin));
        var max = window.ToScreen(window.Area.Min + new Vector2(right, 0));
        return new Rect(min.X, min.Y, max.X - min.X, area.Max.Y - min.Y);
    }
}
