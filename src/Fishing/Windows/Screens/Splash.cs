/*
 * Picks a splash image and fades it in, then fades it out once and destroys it. The presenter
 * passes the media id to SetSplash, which finds the list for the current language and lets Choose
 * draw a sprite from it by weight. FadeOut ends the view's life.
 */
namespace Tesmira.Fishing;

/// <summary>Shows the splash while the game loads.</summary>
public sealed class SplashPresenter(SplashView splashView)
{
    public void InitializeSplash(int mediaId) => splashView.SetSplash(mediaId);

    public Task FadeoutSplash() => splashView != null ? splashView.FadeOut() : Task.CompletedTask;
}

/// <summary>
/// One of the language's images, chosen by weight, over the whole screen: the same for everybody in a live. It is destroyed after its first fade-out.
/// </summary>
public sealed class SplashView : Component
{
    [Authored]
    private readonly Image _imageBackground;

    [Authored]
    private readonly float _fadeDuration = 0.5f;

    [Authored]
    private readonly List<SplashSpriteDataList> _splashSpriteDataList = [];

    private Task? _fadeOut;

    public void SetSplash(int mediaId)
    {
        var language = GameLocalizer.GetLanguageString().ToLowerInvariant();
        // Compared with a lower-case name, so LanguageType must be lower case too. Without a match
        // the first list serves, so there must be at least one.
        var list = _splashSpriteDataList.Find(list => list.LanguageType == language) ?? _splashSpriteDataList[0];
        // The media id is the seed, so equal ids draw the same chance.
        var sprite = list.Choose(new Random(mediaId).NextSingle());
        if (sprite != null)
        {
            _imageBackground.Sprite = sprite;
            _imageBackground.Owner.Require<KeepAspect>().Ratio = sprite.Area.Width / sprite.Area.Height;
        }
        _imageBackground.Owner.Active = true;
        _imageBackground.Alpha = 0;
        _imageBackground.FadeTo(1, _fadeDuration);
    }

    /// <summary>
    /// Later calls get the first call's task, so the fade and the destruction run once.
    /// </summary>
    public Task FadeOut() => _fadeOut ??= FadeOutAsync();

    private async Task FadeOutAsync()
    {
        _imageBackground.KillTweens();
        await _imageBackground.FadeTo(0, _fadeDuration).Finished(Lifetime);
        Owner.Destroy();
    }
}

public sealed class SplashSpriteDataList
{
    [Authored]
    public string LanguageType { get; private set; } = "";

    [Authored]
    public List<SplashSpriteData> Data { get; private set; } = [];

    /// <param name="chance">From 0 to 1.</param>
    public Sprite? Choose(float chance)
    {
        // With weights 1 and 3 and a chance of 0.5, rest starts at 2, falls to 1 and then to -2,
        // so the second entry is chosen.
        var rest = chance * Data.Sum(static entry => entry.AppearanceRate);
        foreach (var entry in Data)
        {
            rest -= entry.AppearanceRate;
            if (rest <= 0)
                return entry.Sprite;
        }
        return Data.FirstOrDefault()?.Sprite;
    }
}

public sealed class SplashSpriteData
{
    [Authored]
    public Sprite? Sprite { get; private set; }

    [Authored]
    public int AppearanceRate { get; private set; } = 1;
}
