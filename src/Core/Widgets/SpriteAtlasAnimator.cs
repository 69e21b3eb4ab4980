namespace Tesmira.Core;

/// <summary>Shows the sprites of an atlas one after another, in the order of the numbers in their names.</summary>
public sealed class SpriteAtlasAnimator : Component
{
    [Authored]
    private readonly SpriteAtlas? _spriteAtlas;

    [Authored]
    private readonly bool _playOnAwake = true;

    /// <summary>Sprites a second.</summary>
    [Authored]
    private readonly float _frameRate = 30;

    /// <summary>Seconds for which the first sprite stays after each round.</summary>
    [Authored]
    private readonly float _interval;

    private Sprite[] _sprites = [];
    private float _elapsed;

    public bool IsPlaying { get; private set; }

    public void Play() => IsPlaying = true;

    public void Pause() => IsPlaying = false;

    /// <summary>Shows the first sprite. The next <see cref="Play"/> continues from the old position.</summary>
    public void Stop()
    {
        IsPlaying = false;
        Show(0);
    }

    public void SetSpriteAtlas(SpriteAtlas atlas)
    {
        _sprites = [.. atlas.Sprites.OrderBy(sprite => NumberIn(sprite.Name))];
        Show(0);
    }

    protected override void OnCreate()
    {
        if (_spriteAtlas != null)
            SetSpriteAtlas(_spriteAtlas);
        IsPlaying = _playOnAwake && _spriteAtlas != null;
    }

    protected override void OnUpdate()
    {
        if (!IsPlaying || _sprites.Length == 0)
            return;
        _elapsed = (_elapsed + App.Time.Delta) % (_sprites.Length / _frameRate + Math.Max(_interval, 0));
        Show((int)(_elapsed * _frameRate));
    }

    private void Show(int frame)
    {
        if (_sprites.Length > 0)
            Owner.Require<Image>().Sprite = _sprites[frame < _sprites.Length ? frame : 0];
    }

    private static int NumberIn(string name) => int.TryParse([.. name.Where(char.IsAsciiDigit)], out var number) ? number : 0;
}
