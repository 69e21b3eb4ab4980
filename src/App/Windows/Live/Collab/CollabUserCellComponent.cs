namespace Tesmira.Features;

/// <summary>One guest in the list, with the button that removes them from the live.</summary>
public sealed class CollabUserCellComponent : Component
{
    [Authored]
    private readonly TextGraphic _nickname;

    [Authored]
    private readonly TextureImage _collabUserImage;

    [Authored]
    private readonly Button _kickButton;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetMotionSyncService;

    public void SetCollabUserData(string nickname) => _nickname.Text = nickname;

    /// <summary>Only the live's owner gets the button.</summary>
    public void SetUIListener(Action okCallback)
    {
        _kickButton.Owner.Active = !_sarnetMotionSyncService.IsViewer;
        _kickButton.Clicked.Subscribe(_ => okCallback()).AddTo(this);
    }

    public void SetImage(Texture texture)
    {
        _collabUserImage.Texture = texture;
        _collabUserImage.Owner.Active = true;
    }

    public sealed class Factory : Factory<CollabUserCellComponent>;
}
