/*
 * Animates objects through their canvas groups: Blink loops a fade on one object, and WaveSlideIn
 * staggers a slide over several. Only the wave keeps state, its latest slides.
 */
namespace Tesmira.Fishing;

/// <summary>The blink and the wave of the harbour's screens. An object that blinks needs a canvas group.</summary>
public sealed class MarinaUITweener : Component
{
    private const float SlideDistance = 16;

    /// <summary>Seconds between one object of a wave and the next.</summary>
    [Authored]
    private readonly float _delayWaveDuration = 0.05f;

    private readonly List<Tween> _wave = [];

    /// <summary>
    /// Earlier tweens are killed first, or two loops would fight over the alpha. One cycle lasts
    /// 0.8 + 5 + 0.6 + 0.4 = 6.8 seconds.
    /// </summary>
    public static void Blink(SceneObject target, bool isActivate)
    {
        var group = target.Require<CanvasGroup>();
        group.KillTweens();
        target.Active = isActivate;
        group.Alpha = 0;
        if (isActivate)
            new Sequence().Append(group.FadeTo(1, 0.8f)).Wait(5).Append(group.FadeTo(0, 0.6f)).Wait(0.4f).Repeat(-1).BoundTo(group);
    }

    public void WaveSlideIn(IEnumerable<SceneObject> objects, float duration)
    {
        // Running slides must finish before SlideIn reads the positions, or a half-way place would
        // become an object's new home.
        _wave.ForEach(static slide => slide.Complete());
        _wave.Clear();
        _wave.AddRange(objects.Select((target, i) => SlideIn(target, duration, i * _delayWaveDuration)));
    }

    private static Tween SlideIn(SceneObject target, float duration, float delay)
    {
        var group = target.GetOrAdd<CanvasGroup>();
        var home = target.Rect.Position;
        // Applied at once, so that objects still waiting for their delay are already invisible.
        Show(0);
        return Tween.Value(0, 1, duration, Show).Delay(delay).With(Ease.OutQuart).BoundTo(group);

        void Show(float part)
        {
            group.Alpha = part;
            target.Rect.Position = home - new Vector2(0, SlideDistance * (1 - part));
        }
    }
}
