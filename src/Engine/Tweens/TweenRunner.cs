/*
 * Steps the listed tweens in the Update stage. Each pass advances those that play outside a
 * sequence, by the clock each one names, and drops the others. Killing by owner leaves the list as
 * it is until the next pass.
 */
namespace Engine;

/// <summary>Moves all tweens of the app, after the components' updates.</summary>
internal sealed class TweenRunner
{
    private readonly List<Tween> _tweens = [];
    private readonly AppHost _host;
    private double _lastReal;

    public TweenRunner(AppHost host)
    {
        _host = host;
        host.Frame.Join(Stage.Update, 10, Run);
    }

    public void Add(Tween tween) => _tweens.Add(tween);

    public void KillBoundTo(EngineObject owner)
    {
        // Loops over a copy, since an Add during the loop would make enumerating the list itself
        // throw.
        foreach (var tween in (Tween[])[.. _tweens])
            tween.KillIfBoundTo(owner);
    }

    /// <summary>A tween that is created meanwhile, by another's step or end, moves from the next frame on.</summary>
    private void Run()
    {
        var time = _host.Time;
        var realDelta = time.Real - _lastReal;
        _lastReal += realDelta;
        var count = _tweens.Count;
        var kept = 0;
        for (var i = 0; i < count; i++)
        {
            var tween = _tweens[i];
            if (!tween.InSequence && tween.IsPlaying)
                Move(
                    tween,
                    tween.Clock switch
                    {
                        Clock.Scaled => time.Delta,
                        Clock.Unscaled => time.UnscaledDelta,
                        _ => realDelta,
                    }
                );
            // Checked again, because the step may have ended the tween.
            if (!tween.InSequence && tween.IsPlaying)
                _tweens[kept++] = tween;
        }
        // With 5 tweens, 2 of them ended and 1 added meanwhile, this removes 2 from index 3, where
        // the new one then lands.
        _tweens.RemoveRange(kept, count - kept);
    }

    private void Move(Tween tween, double seconds)
    {
        try
        {
            tween.Advance(seconds);
        }
        catch (Exception error)
        {
            tween.Kill();
            _host.Log.Error(error);
        }
    }
}
