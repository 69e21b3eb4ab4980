/*
 * Turns names into a caption image in two steps joined by the gift's status. Where the gift is not
 * a viewer's, Show composes the text, and RenderAsync has the repository create an image and
 * publishes its id with SyncStatus. Advance receives a status as such an id, and FetchAsync loads
 * the texture for it. The gift owns that texture and destroys it when another replaces it or the
 * gift ends.
 */
namespace Tesmira.Features;

/// <summary>A plate whose text the server renders, so that everybody sees the same image.</summary>
public sealed class CaptionGift : NamePlateGift
{
    [Authored]
    private readonly List<CaptionGiftObject> _captionGiftObjects = [];

    [Authored]
    private readonly TextureImage _image;

    [Inject]
    private readonly GiftImageRepository _repository;

    private ImageTexture? _texture;
    private string _lastText = "";

    public override GiftAttribute? Attribute => GiftAttribute.Caption;

    protected override void Show(IReadOnlyList<string> names)
    {
        // A single layout serves any number of names; of several, only those made for exactly this
        // number are used.
        foreach (
            var layout in _captionGiftObjects.Where(layout => !Gift.IsViewer && (_captionGiftObjects.Count < 2 || layout.GuestNum == names.Count))
        )
        {
            // Kept before the first overwrite, or the next call would take the composed names for
            // the template's own text.
            layout.OwnText ??= layout.Caption.Text;
            layout.Caption.Text = layout.OwnText != "" ? layout.OwnText : layout.Compose(layout.UseOfSendUserName ? [Gift.Status.UserName] : names);
            if (layout.Caption.Text != _lastText)
                RenderAsync(layout.Caption).Forget();
        }
    }

    protected override void Advance(int status) => FetchAsync(status).Forget();

    protected override void OnDestroy() => Replace(null);

    private async Task RenderAsync(GiftCaption caption)
    {
        // Set before the request, so that showing the same text again meanwhile starts no second
        // one.
        _lastText = caption.Text;
        // Ends the attempts for the former text, whose image would otherwise come last.
        var newest = this.AcquireExclusiveToken();
        var id = await NetworkUtil.RepeatUntilAsync(
            static id => id is not null,
            () => _repository.CreateCaptionGiftAsync(Gift.SyncData.EntityId, caption, newest),
            newest
        );
        SyncStatus(id!.Value);
    }

    private async Task FetchAsync(int id)
    {
        // Taken from the image, not from this gift, so that fetching does not cancel a rendering.
        var newest = _image.AcquireExclusiveToken();
        var texture = await NetworkUtil.RepeatUntilAsync(
            static texture => texture != null,
            () => _repository.FetchCaptionGiftAsync(Gift.SyncData.EntityId, id, newest),
            newest
        );
        if (newest.IsCancellationRequested)
        {
            // Nothing else would own a texture that arrives after cancellation.
            texture!.Destroy();
            return;
        }
        Replace(texture);
        _image.Texture = texture;
        _image.Owner.Active = true;
    }

    private void Replace(ImageTexture? texture)
    {
        if (_texture != null)
            _texture.Destroy();
        _texture = texture;
    }

    public sealed class CaptionGiftObject : NameLayout
    {
        /// <summary>Shows who sent the gift, not who is on stage.</summary>
        [Authored]
        public bool UseOfSendUserName { get; set; }

        [Authored]
        public GiftCaption Caption { get; set; } = new();

        /// <summary>The template's own text; empty if the names are shown instead.</summary>
        internal string? OwnText { get; set; }
    }
}
