namespace Tesmira.Features;

/// <summary>Shows the picture of who sent it, one metre wide before the template's scale.</summary>
public sealed class SenderProfileImageGift : GiftBehaviour
{
    [Authored]
    private readonly List<SpriteRenderer> _renderers = [];

    [Inject]
    private readonly GiftImageRepository _repository;

    [Inject]
    private readonly LiveService _liveService;

    private ImageTexture? _picture;

    protected override bool SetUp()
    {
        if (_liveService.IsOnAir && Gift.SyncData.PumloId != "")
            FetchAsync().Forget();
        return true;
    }

    protected override void OnDestroy()
    {
        if (_picture != null)
            _picture.Destroy();
    }

    private async Task FetchAsync()
    {
        _picture = await _repository.FetchSenderProfileImageAsync(Gift.SyncData.EntityId, Lifetime);
        if (_picture == null)
            return;
        var sprite = new Sprite(_picture, new Rect(0, 0, _picture.Width, _picture.Height), new Vector2(0.5f), pixelsPerUnit: _picture.Width);
        foreach (var renderer in _renderers.Where(static renderer => renderer != null))
        {
            renderer.Sprite = sprite;
            renderer.Owner.Active = true;
        }
    }
}
