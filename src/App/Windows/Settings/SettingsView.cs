/*
 * Fills the profile page from a StreamerUser and turns its cells into a stream of window types.
 * Show may run again at any time, since it overwrites the texts and the link. OnStart wires the
 * social link and the language cell, which are handled here. The cells listed in Cells only report
 * through OnClick, and its subscriber has to open the window. Cells feeds both that stream and the
 * check of which cells are shown, so the two cannot drift apart.
 */
namespace Tesmira.Features;

/// <summary>The profile as others see it, and links to the windows that have no button on Home.</summary>
public sealed class SettingsView : Component
{
    [Authored]
    private readonly TopBar _header;

    [Authored]
    private readonly TextGraphic _nickname;

    [Authored]
    private readonly TextGraphic _profileText;

    [Authored]
    private readonly TextGraphic _followerCount;

    [Authored]
    private readonly TextGraphic _likeCount;

    [Authored]
    private readonly Button _editProfileButton;

    [Authored]
    private readonly Button _twitterButton;

    [Authored]
    private readonly Button _languageAndSoundCell;

    [Authored]
    private readonly Button _liveListCell;

    [Authored]
    private readonly Button _exporterCell;

    [Authored]
    private readonly Button _submissionCell;

    [Inject]
    private readonly AbstractPresenterFactory _windows;

    [Inject]
    private readonly UrlHandler _urlHandler;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    /// <summary>
    /// Read at the moment of the click, so the one subscription made in OnStart serves the user of
    /// the latest Show.
    /// </summary>
    private string _twitterUrl = "";

    [Authored]
    public TextureImage ProfileImage { get; private set; }

    /// <summary>
    /// A back press counts as choosing Home, but only while this view is active.
    /// </summary>
    public Observable<WindowType> OnClick =>
        Cells
            .Select(static cell => cell.Button.Clicked.Select(_ => cell.Window))
            .Merge()
            .Merge(_header.Back.Where(_ => Owner.Active).Select(static _ => WindowType.Home));

    public Observable<Unit> OnClickEdit => _editProfileButton.Clicked;

    private (Button Button, WindowType Window)[] Cells =>
        [(_liveListCell, WindowType.LiveList), (_exporterCell, WindowType.Exporter), (_submissionCell, WindowType.FormSubmissionList)];

    public void Show(StreamerUser user)
    {
        _nickname.Text = user.Nickname;
        _profileText.Text = user.Description;
        _followerCount.Text = $"{user.FollowerCount}";
        _likeCount.Text = $"{user.Likes}";
        // A missing SnsProps counts as no link and hides the button. A later user with a link
        // brings it back.
        _twitterUrl = user.SnsProps?.TwitterUrl ?? "";
        _twitterButton.Owner.Active = _twitterUrl != "";
    }

    protected override void OnStart()
    {
        // Asked once, so a window has to be registered before this view starts, or its cell stays
        // hidden.
        foreach (var (button, window) in Cells)
            button.Owner.Active = _windows.Has(window);
        _twitterButton.Clicked.Subscribe(_ => _urlHandler.Open(_twitterUrl)).AddTo(this);
        _languageAndSoundCell.Clicked.Subscribe(_ => _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeGraphicSettingsOpenEvent())).AddTo(this);
    }
}
