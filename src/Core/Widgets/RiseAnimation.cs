/*
 * Starts the sheet lower and transparent, then moves and fades it together over the same time.
 */
namespace Tesmira.Core;

/// <summary>Slides a sheet in from below when it first appears.</summary>
public sealed class RiseAnimation : Component
{
    private const float Distance = 24;
    private const float Seconds = 0.24f;

    protected override void OnStart()
    {
        var rect = Owner.Rect;
        var group = Owner.GetOrAdd<CanvasGroup>();
        // Read before the shift below, because this is where the slide ends.
        var position = rect.Position;
        rect.Position = position with { Y = position.Y - Distance };
        group.Alpha = 0;
        rect.MoveTo(position, Seconds).With(Ease.OutCubic);
        group.FadeTo(1, Seconds).With(Ease.OutCubic);
    }
}
