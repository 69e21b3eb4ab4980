/*
 * Fetches the sender's image in the background and puts it on the authored renderers. SetUp starts
 * the fetch without waiting for it, and only on air with a sender id. The texture belongs to this
 * gift, which destroys it in OnDestroy.
 */
namespace Tesmira.Features;

/// <summary>Shows the profile image of the gift's sender, one metre wide before the template's scale.</summary>
public sealed class SenderProfileImageGift : GiftBehaviour
{
    [Authored]
    private readonly List<SpriteRenderer> _renderers = [];

    [Inject]
    private readonly GiftImageRepository _repository;

    [Inject]
    private readonly LiveService _liveService;

    private const int MaxTries = 6;

    private ImageTexture? _texture;

    protected override bool SetUp()
    {
        if (_liveService.IsOnAir && Gift.SyncData.PumloId != "")
            FetchAsync().Forget();
        return true;
    }

    protected override void OnDestroy()
    {
        if (_texture != null)
            _texture.Destroy();
    }

    private async Task FetchAsync()
    {
        var tries = 0;
        // Ends with the first texture or after the sixth try, then perhaps with null, which leaves
        // the renderers untouched.
        _texture = await NetworkUtil.RepeatUntilAsync(
            texture => texture != null || tries == MaxTries,
            () =>
            {
                tries++;
                return _repository.FetchSenderProfileImageAsync(Gift.SyncData.EntityId, Lifetime);
            },
            Lifetime
        );
        if (_texture == null)
            return;
        // Pixels per unit equal the width, so 200 by 100 pixels become 1 by 0.5 units.
        var sprite = new Sprite(_texture, new Rect(0, 0, _texture.Width, _texture.Height), new Vector2(0.5f), pixelsPerUnit: _texture.Width);
        foreach (var renderer in _renderers.Where(static renderer => renderer != null))
        {
            renderer.Sprite = sprite;
            renderer.Owner.Active = true;
        }
    }
}
