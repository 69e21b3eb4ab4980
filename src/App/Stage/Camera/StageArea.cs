namespace Tesmira.Features;

/// <summary>Marks the part of a window that is free for the avatar.</summary>
public sealed class StageArea : Component
{
    private const float PanelWidth = 375;
    private const float Margin = 16;

    /// <summary>With less room beside the panel, the avatar would be smaller there than above it.</summary>
    private const float MinWidthBesidePanel = 300;

    /// <summary>Whether the area ends where a panel begins: below it in a narrow window, at its right in a wide one.</summary>
    [Authored]
    private readonly bool _hasPanel;

    /// <summary>In render pixels; without a size before the first layout.</summary>
    public Rect OnScreen()
    {
        var area = Owner.Rect.OnScreen();
        var window = Owner.Parent!.Rect;
        var widthBeside = window.Area.Width - PanelWidth;
        if (!_hasPanel || widthBeside < MinWidthBesidePanel)
            return area;
        var min = window.ToScreen(window.Area.Min + new Vector2(Margin));
        var right = window.ToScreen(window.Area.Min + new Vector2(widthBeside - Margin, 0)).X;
        return new Rect(min.X, min.Y, right - min.X, area.Max.Y - min.Y);
    }
}
