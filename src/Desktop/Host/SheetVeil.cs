namespace Tesmira.Desktop;

/// <summary>Dims what a sheet of the host covers: a whole page or another sheet, but not the scene beside it in a wide window.</summary>
[Needs(typeof(Image))]
internal sealed class SheetVeil : Component
{
    /// <summary>Up to this width, the sheet is as wide as the window.</summary>
    private const float WidthCovered = 375 * AnchoredRect.MaxStretch;

    /// <summary>From this width on, it covers less than half.</summary>
    private const float WidthFree = 840;

    /// <summary>Off for a sheet whose user watches the scene meanwhile.</summary>
    [Authored]
    private readonly bool _dims = true;

    /// <summary>On for a sheet that lies over another panel, also in a wide window.</summary>
    [Authored]
    private readonly bool _coversPanel;

    /// <summary>White on white, nobody would see where one sheet ends and the other begins.</summary>
    private bool IsOverSheet =>
        App.Scene.GetAll<HostScreen>().Any(screen => screen.IsShown && !Owner.IsBelow(screen.Owner) && screen.Owner.GetBelow<SheetPlace>() != null);

    protected override void OnCreate() => Owner.Rect.Changed.Subscribe(_ => Dim()).AddTo(this);

    protected override void OnEnable() => Dim();

    private void Dim()
    {
        var alpha =
            !_dims ? 0
            : _coversPanel || SheetPlace.IsOverPage || IsOverSheet ? 1
            : Math.Clamp((WidthFree - Owner.Rect.Area.Width) / (WidthFree - WidthCovered), 0, 1);
        Owner.Require<Image>().Alpha = alpha;
        // What isn't dimmed gets the press.
        Owner.ShowPointer(alpha == 0 ? PointerShape.Behind : PointerShape.Arrow);
    }
}
