/*
 * Switches between asking for a token and showing an upload, and eases the progress bar towards a
 * limit set from outside. OnStart measures the full width of the bar, links the export button to
 * the text field and enters the Prepare state. After SwitchShowType(Uploading), callers raise the
 * limit through SetProgressLimit, and OnUpdate moves the shown percentage up to it frame by frame.
 * Clicks and submitted text leave as observables; the view starts no upload itself.
 */
namespace Tesmira.Features;

/// <summary>The avatar's photo over one of two panels: the field for the token, or the progress of the upload.</summary>
public sealed class ExporterView : Component
{
    /// <summary>
    /// At this speed a run from 0 to 100 takes two seconds, however suddenly the limit jumps.
    /// </summary>
    private const float PercentPerSecond = 50;

    [Authored]
    private readonly TopBar _header;

    [Authored]
    private readonly Button _exportButton;

    [Authored]
    private readonly InputField _tokenInputField;

    [Authored]
    private readonly Button _closetButton;

    [Authored]
    private readonly TextureImage _currentAvatarImage;

    [Authored]
    private readonly SceneObject _restricted;

    [Authored]
    private readonly SceneObject _restrictedGrid;

    [Authored]
    private readonly ObjectTemplate _restrictedItemPrefab;

    [Authored]
    private readonly PlainText _progressRatioText;

    [Authored("Fill")]
    private readonly SceneObject _progressBarMask;

    [Authored]
    private readonly Button _detailInfoLinkButton;

    [Authored]
    private readonly Button _appLinkButton;

    [Authored]
    private readonly SceneObject _uploadContent;

    [Authored]
    private readonly SceneObject _prepareUploadContent;

    /// <summary>
    /// Width at 100 percent, read once in OnStart before the bar is first shrunk.
    /// </summary>
    private float _progressBarMaxWidth;
    /// <summary>
    /// In percent like _limitProgress, not a fraction; SetUploadProgress divides by 100 for the
    /// width and the label.
    /// </summary>
    private float _showProgressRatio;
    private int _limitProgress;

    public enum ShowType
    {
        Prepare,
        Uploading,
    }

    public string Token
    {
        get => _tokenInputField.Text;
        set => _tokenInputField.Text = value;
    }

    /// <summary>Emits the text of the token field.</summary>
    public Observable<string> OnClickExport =>
        _exportButton
            .Clicked.Merge(_tokenInputField.Submitted.Where(_ => _exportButton.CanInteract).AsUnitObservable())
            .Select(_ => _tokenInputField.Text);

    /// <summary>The back button and the back key.</summary>
    public Observable<Unit> OnClickBack => _header.Back;
    public Observable<Unit> OnClickDetailInfoLink => _detailInfoLinkButton.Clicked;
    public Observable<Unit> OnClickAppLink => _appLinkButton.Clicked;
    public Observable<Unit> OnClickCloset => _closetButton.Clicked;

    /// <summary>Either way the token field is emptied and the progress starts again from zero.</summary>
    public void SwitchShowType(ShowType type)
    {
        _tokenInputField.Text = "";
        _exportButton.Interactable = false;
        // The limit must fall together with the shown value, or OnUpdate would at once run the bar
        // back up to the old limit.
        _limitProgress = 0;
        _uploadContent.Active = type == ShowType.Uploading;
        _closetButton.Owner.Active = type == ShowType.Prepare;
        _prepareUploadContent.Active = type == ShowType.Prepare;
        SetUploadProgress(0);
    }

    public void SetTokenInputFieldInteractable(bool interactable) => _tokenInputField.Interactable = interactable;

    /// <summary>The view owns the texture, and destroys it.</summary>
    public void SetCurrentAvatarImage(ImageTexture? texture) => _currentAvatarImage.ShowOwned(texture);

    public void ShowRestrictedPartsSets(IReadOnlyList<PartsSet> partsSets, ClosetIconCache closetIconCache, AssetBundleMemoryUnLoader unLoader)
    {
        // An empty list hides the whole section.
        _restricted.Active = partsSets.Count > 0;
        foreach (var partsSet in partsSets)
            _restrictedItemPrefab
                .Create(_restrictedGrid)
                .Require<SubmitAvatarRestrictItemView>()
                .UpdateThumbnail(partsSet, closetIconCache, unLoader);
    }

    /// <summary>How far the bar may run, in percent.</summary>
    public void SetProgressLimit(int percent) => _limitProgress = percent;

    protected override void OnStart()
    {
        // Has to come before SwitchShowType, which sets the width to zero: measured afterwards,
        // the bar would stay empty at any percentage.
        _progressBarMaxWidth = _progressBarMask.Rect.SizeDelta.X;
        _tokenInputField.Changed.Subscribe(text => _exportButton.Interactable = text != "").AddTo(this);
        SwitchShowType(ShowType.Prepare);
    }

    protected override void OnUpdate()
    {
        // The bar only moves forwards here: a limit below the shown value leaves it standing. Min
        // stops it exactly on the limit: at 28 with a limit of 30, a frame of 0.1 s would add 5,
        // but the result is 30.
        if (_showProgressRatio < _limitProgress)
            SetUploadProgress(Math.Min(_showProgressRatio + App.Time.Delta * PercentPerSecond, _limitProgress));
    }

    private void SetUploadProgress(float percent)
    {
        _showProgressRatio = percent;
        // Only the width changes, the height is kept. With a full width of 300, 40 percent gives
        // 120.
        _progressBarMask.Rect.SizeDelta = _progressBarMask.Rect.SizeDelta with { X = percent / 100 * _progressBarMaxWidth };
        _progressRatioText.Text = Localizer.FormatPercent(percent / 100);
    }
}
