/*
 * Drives every piece from one shared clock that wraps after the last piece has landed. Each piece
 * runs the same hop, delayed by its index, between its resting height and a common peak.
 */
namespace Tesmira.Fishing;

/// <summary>Makes the pieces of a caption hop one after another, without end.</summary>
public sealed class LoadingTextAnimation : Component, IShowsWait
{
    [Authored]
    private readonly List<SceneObject> _animationTexts = [];

    [Authored]
    private readonly float _offsetY = 5;

    [Authored]
    private readonly float _animationSpeed = 0.8f;

    private float[] _restY = [];
    private float _time;

    /// <summary>It stands on the cover of a change of screen.</summary>
    bool IShowsWait.FillsWindow => true;

    /// <summary>
    /// Hops are computed from these heights, so they must be read before the first update moves a
    /// piece.
    /// </summary>
    protected override void OnStart() => _restY = [.. _animationTexts.Select(static piece => piece.Rect.Position.Y)];

    protected override void OnUpdate()
    {
        var stagger = 0.875f * _animationSpeed;
        var hop = 2 * _animationSpeed + 0.1f;
        // At a speed of 0.8, five pieces take 4 * 0.7 + 1.7 = 4.5 seconds.
        _time = (_time + App.Time.Delta) % ((_restY.Length - 1) * stagger + hop);
        for (var i = 0; i < _restY.Length; i++)
        {
            var time = _time - i * stagger;
            // Rises for one duration, stays up for 0.1 seconds, then falls as the second part
            // cancels the first.
            var height = Part(time) - Part(time - _animationSpeed - 0.1f);
            _animationTexts[i].Rect.Position = _animationTexts[i].Rect.Position with { Y = float.Lerp(_restY[i], _offsetY, height) };
        }
    }

    private float Part(float time) => Ease.OutQuad.At(Math.Clamp(time / _animationSpeed, 0, 1));
}
