namespace Tesmira.Features;

/// <summary>Asks the live's owner whether a viewer may join as a guest.</summary>
public sealed class CollabRequestDialog : BaseDialog
{
    [Authored]
    private readonly TextGraphic _nickname;

    [Authored]
    private readonly TextureImage _collabRequestImage;

    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    public string Nickname => _nickname.Text;

    /// <summary>Completes when the dialog has faded out. True to accept, false to refuse, null if the owner puts the question aside with the back key.</summary>
    public Task<bool?> ShowDialogAsync(string nickname, Texture? image, CancellationToken cancellationToken) =>
        AskAsync<bool?>(
            answer =>
            {
                if (!ShouldShow())
                    return;
                _nickname.Text = nickname;
                _collabRequestImage.Texture = image;
                _collabRequestImage.Owner.Active = image != null;
                SetupButtonEvent(_okButton, () => answer(true));
                SetupButtonEvent(_cancelButton, () => answer(false));
                SetupBackKey(_cancelButton, () => answer(null));
                LeaveStageFree();
                Show();
            },
            cancellationToken
        );

    public sealed class Factory : Factory<CollabRequestDialog>;
}
