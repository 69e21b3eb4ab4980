/*
 * Computes each dot's height afresh from the unscaled clock every frame, so nothing is kept
 * between frames.
 */
namespace Tesmira.Core;

/// <summary>Three dots that rise one after another, like a typing indicator.</summary>
public sealed class WaitingDots : Component, IShowsWait
{
    private const float PeriodSeconds = 1.1f;
    private const float Height = 7;

    [Authored]
    private readonly SceneObject _first;

    [Authored]
    private readonly SceneObject _second;

    [Authored]
    private readonly SceneObject _third;

    protected override void OnUpdate()
    {
        Rise(_first, 0);
        Rise(_second, 0.16f);
        Rise(_third, 0.32f);
    }

    private static void Rise(SceneObject dot, float delay)
    {
        // The added period keeps the dividend positive near time zero: at 0 with a delay of 0.32,
        // 0.78 / 1.1 gives about 0.71, a resting dot.
        var part = (App.Time.UnscaledNow + PeriodSeconds - delay) / PeriodSeconds % 1;
        var height = part < 0.5 ? Height * Math.Sin(part * Math.Tau) : 0;
        dot.Rect.Position = dot.Rect.Position with { Y = (float)height };
    }
}
