/*
 * Takes an image from the host's picker to the server. OpenAlbumPicker notes the section in the
 * shared FormSubmissionService and asks the host for the picker; the choice comes back as a
 * broadcast event, from which OnImagePicked stores the url in _status. ShowAndUpload then loads
 * the preview and starts the upload, whose state reaches ShowState and whose progress reaches
 * SetProgress. BindAsync calls it once as well, so a choice or an uploaded image that the status
 * already has appears without a tap.
 */
namespace Tesmira.Features;

/// <summary>A section that lets the user pick an image in the host's picker, shows it and uploads it at once.</summary>
public sealed class FormImageUploadSectionPresenter : FormSectionBasePresenter
{
    private const float FillAmountDuration = 0.1f;
    private const float PreviewImageProgressAlpha = 0.5f;
    private static readonly Color DefaultRectangleColor = new(186 / 255f, 186 / 255f, 186 / 255f, 1);

    [Authored]
    private readonly Button _selectImageButton;

    [Authored]
    private readonly SceneObject _placeholderRoot;

    [Authored]
    private readonly TextureImage _previewImage;

    [Authored]
    private readonly SceneObject _uploadFailedText;

    [Authored]
    private readonly SceneObject _progressOverlay;

    [Authored]
    private readonly Image _progressImage;

    [Inject]
    private readonly FormImageUploadSectionStatus _status;

    [Inject]
    private readonly FormSubmissionService _formSubmissionService;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly NativeEventInputBroadcaster _broadcaster;

    /// <summary>
    /// Covers only the loading of the preview, which a newer choice replaces. The upload runs on
    /// Lifetime and is not cancelled through this.
    /// </summary>
    private CancellationTokenSource? _previewing;
    private Tween? _filling;

    public override FormSectionStatusBase GetSectionStatus() => _status;

    protected override Task BindAsync(FormSection section, CancellationToken cancellationToken)
    {
        _selectImageButton.Owner.Name = $"SelectImage{section.Id}";
        _selectImageButton.Clicked.Subscribe(_ => OpenAlbumPicker(section)).AddTo(this);
        // Several image sections may listen at once. The reference check lets only the one noted
        // as picking take the image.
        _broadcaster
            .NativeEventInputAlbumPicker.Where(input =>
                input.EventAction == NativeEventInput.Action.Select && ReferenceEquals(_formSubmissionService.PickingSection, section)
            )
            .Subscribe(OnImagePicked)
            .AddTo(this);
        _status.State.Subscribe(ShowState).AddTo(this);
        // Comes after the subscription to State, so that ShowState is there for the first change
        // the upload makes.
        ShowAndUpload();
        return Task.CompletedTask;
    }

    protected override void OnDestroy()
    {
        _previewing?.Cancel();
        // The tween writes to the progress image and must not outlive the section.
        _filling?.Kill();
    }

    private void OpenAlbumPicker(FormSection section)
    {
        // Noted before the event goes out, as the answer is matched against it.
        _formSubmissionService.PickingSection = section;
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeAlbumPickerOpenEvent());
    }

    private void OnImagePicked(NativeEventInput input)
    {
        // Without a url as a string the pick is ignored and PickingSection stays set, so a later
        // event can still reach this section.
        if (input.Param.GetValueOrDefault("url") is not string url)
            return;
        _formSubmissionService.PickingSection = null;
        _status.SetSelectedImageUrl(url);
        ShowAndUpload();
    }

    /// <summary>Shows the chosen image and uploads it. This also repeats an upload that a visit to the closet has interrupted.</summary>
    private void ShowAndUpload()
    {
        var cancel = CancellationTokenSourceHelper.Recreate(ref _previewing);
        // A picked image comes before the uploaded one, which is shown only if nothing is
        // selected.
        if (_status.SelectedImageUrl.CurrentValue is { } selectedUrl)
            SetPreviewTextureAsync(selectedUrl, cancel).Forget();
        else
            Images.LoadInBackground(_status.UploadedUrl, _previewImage.ShowOwned, ErrorHandler, cancel);
        _status.UploadAsync(new Progress<float>(SetProgress), Lifetime).Forget();
    }

    private async Task SetPreviewTextureAsync(string url, CancellationToken cancel) =>
        _previewImage.ShowOwned(await Images.GetImageAsync(url, cancel) is { Ok: true } image ? image.Result : null);

    private void ShowState(ImageUploadState state)
    {
        var hasFailed = state == ImageUploadState.Failed;
        // Hidden during an upload, and afterwards only if the status counts as uploaded.
        _placeholderRoot.Active = !_status.IsUploaded && state != ImageUploadState.Uploading;
        _uploadFailedText.Active = hasFailed;
        _selectImageButton.Owner.Require<Image>().OutlineColor = hasFailed ? ColorUtil.FenwyRed : DefaultRectangleColor;
        // An upload starts with an empty bar under the overlay. Each other state, failure
        // included, fills the bar to the end first and then takes the overlay away.
        if (state == ImageUploadState.Uploading)
        {
            _filling?.Kill();
            _progressImage.FillAmount = 0;
            ShowOverlay(true);
        }
        else
            FillTo(1).Then(() => ShowOverlay(false));
    }

    private void SetProgress(float progress)
    {
        // Progress<float> posts its reports, so one can arrive when the section is gone or the
        // upload has ended. It must not pull the bar back then.
        if (this != null && _status.State.CurrentValue == ImageUploadState.Uploading)
            FillTo(progress);
    }

    private Tween FillTo(float amount)
    {
        _filling?.Kill();
        // Starts from the amount on screen, so the bar does not jump when reports overlap: at 0.3,
        // a report of 0.6 moves it from 0.3 to 0.6 within 0.1 seconds.
        _filling = Tween.Value(_progressImage.FillAmount, amount, FillAmountDuration, filled => _progressImage.FillAmount = filled);
        return _filling;
    }

    private void ShowOverlay(bool show)
    {
        _progressOverlay.Active = show;
        _previewImage.Color = Color.White with { A = show ? PreviewImageProgressAlpha : 1 };
    }
}
