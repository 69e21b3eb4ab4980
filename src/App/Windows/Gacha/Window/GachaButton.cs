namespace Tesmira.Features;

/// <summary>The look of a button that leads to the gachas: its icon moves while there is a new one, and a balloon announces a welcome sale.</summary>
public sealed class GachaButton : Component
{
    [Authored]
    private readonly SpriteAtlas _newIconAtlas;

    [Authored("Icon")]
    private readonly SpriteAtlasAnimator _animator;

    [Authored]
    private readonly SceneObject? _newGachaBalloon;

    [Inject]
    private readonly GachaService _gachaService;

    protected override void OnStart() => ShowNewsAsync().Forget();

    private async Task ShowNewsAsync()
    {
        var state = await _gachaService.GetGachaNewStateAsync(Lifetime);
        if (state == GachaService.GachaNewState.None)
            return;
        _animator.Owner.Require<Image>().Color = Color.White;
        _animator.SetSpriteAtlas(_newIconAtlas);
        _animator.Play();
        if (_newGachaBalloon != null)
            _newGachaBalloon.Active = state == GachaService.GachaNewState.WelcomeSale;
    }
}
