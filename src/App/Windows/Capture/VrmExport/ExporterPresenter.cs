/*
 * Checks whether the user's look may be exported, and on request packs it with a thumbnail into a
 * zip and uploads that. Starting the window wires the buttons and runs InitializeAsync, which
 * unlocks the token field only for an exportable look. A press then goes through ExportAsync:
 * TryPrepareAsync fetches and checks the look again and builds the archive, and UploadAsync sends
 * it. Both outcomes come back as a label, which ends up in one dialog.
 */
using System.IO.Compression;

namespace Tesmira.Features;

/// <summary>Exports the user's avatar as a VRM file, and uploads it to the partner platform with the user's token.</summary>
public sealed class ExporterPresenter : AbstractPresenter
{
    /// <summary>
    /// Used twice: as the folder in the cache for the thumbnail, and with .zip added as the name of
    /// the uploaded archive.
    /// </summary>
    private const string DirectoryName = "ExportAvatar";
    private const string ThumbnailName = "thumbnail.png";

    /// <summary>Items with a logo from the web are still loading when the character is complete, and get this much longer.</summary>
    private const float WebLogoDelaySeconds = 5;

    /// <summary>Where the avatar of an export stands: far from the stage and its camera.</summary>
    private static readonly Vector3 Backstage = new(0, -100, 0);
    private static readonly PhotoParameter ThumbnailParameter = new()
    {
        CameraPosition = new Vector3(0, 0, 0.75f),
        ResolutionWidth = 512,
        ResolutionHeight = 512,
        FocusOnHeadY = true,
        OffsetFocusingOnHeadY = 0.1f,
    };

    /// <summary>
    /// Handed to the view together with the icon cache for the list of restricted items, so both
    /// must last until the window is destroyed.
    /// </summary>
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    /// <summary>
    /// Covers a whole run of ExportAsync, so that a second press cannot start another upload beside
    /// it.
    /// </summary>
    private readonly AsyncLock _exporting = new();

    [Authored("Canvas")]
    private readonly ExporterView _view;

    [Authored]
    private readonly OpeningPage _opening;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly UrlHandler _urlHandler;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly AvatarRepository _avatarRepository;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly AvatarModerator.Factory _avatarModeratorFactory;

    [Inject]
    private readonly SettingsPageNavigator _settingsNavigator;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly ExportService _exportService;

    [Inject]
    private readonly TakePhoto _takePhoto;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly ClosetIconCache _closetIconCache;

    /// <summary>
    /// The parts are joined without a separator, so the slash before the last one must come from
    /// ApiHost.
    /// </summary>
    private static string AppLinkUrl => ClusterServer.ApiHost + "app";

    protected override void OnStart()
    {
        // Empty text never reaches the export. Other text is made ASCII first, so that "é12" is
        // sent as "?12" instead of breaking the header.
        _view
            .OnClickExport.Where(static text => text != "")
            .Subscribe(text => _exporting.TryRunAsync(cancel => ExportAsync(ToAscii(text), cancel), Lifetime).Forget())
            .AddTo(this);
        // Only the first press counts, since a second one would navigate again while the window is
        // leaving.
        _view.OnClickBack.Take(1).Subscribe(_ => _settingsNavigator.Back(ClusterExporterLaunchOption.MatchType)).AddTo(this);
        _view
            .OnClickDetailInfoLink.Subscribe(_ =>
                _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeWebViewOpenEvent(WebPageUrl.ClusterUploadDetail))
            )
            .AddTo(this);
        _view.OnClickAppLink.Subscribe(_ => _urlHandler.Open(AppLinkUrl)).AddTo(this);
        _view.OnClickCloset.Take(1).Subscribe(_ => Router.Transition(WindowType.Closet)).AddTo(this);
        InitializeAsync(Lifetime).Forget();
    }

    protected override void OnDestroy()
    {
        _closetIconCache.Dispose();
        _unLoader.Dispose();
    }

    /// <summary>The token is sent in an HTTP header, which can only carry ASCII.</summary>
    private static string ToAscii(string text) => string.Concat(text.Select(letter => char.IsAscii(letter) ? letter : '?'));

    private async Task InitializeAsync(CancellationToken cancel)
    {
        _view.SetTokenInputFieldInteractable(false);
        // Not awaited yet, so that the photo is made while the looks are being fetched. It is
        // awaited before the field is unlocked, which also brings its errors to this method.
        var photo = SetupCurrentAvatarImageAsync(cancel);
        var looks = await _opening.LoadAsync(_avatarRepository.FetchUserAvatarsAsync, _errorHandler, cancel);
        // CurrentId serves as a position in the list. With three looks, a 3 finds nothing, and the
        // look then counts as not exportable.
        var isExportable = looks.Avatars.ElementAtOrDefault(looks.CurrentId) is { } look && await CheckExportableAsync(look, cancel);
        await photo;
        _view.SetTokenInputFieldInteractable(isExportable);
        if (!isExportable)
            return;
        // The kept token is put back before reporting begins, so a report made from then on has
        // the restored text and not an empty field.
        if (App.UnsavedWork.TakeUp<TypedToken>() is { } typed)
            _view.Token = typed.Text;
        App.UnsavedWork.ReportStep(() => new TypedToken(_view.Token)).AddTo(this);
    }

    private async Task SetupCurrentAvatarImageAsync(CancellationToken cancel) =>
        _view.SetCurrentAvatarImage(await _takePhoto.TakeFullBodyPhotoAsync(cancel));

    /// <summary>Repairs the look, and lists its items that may not be exported. Returns whether there are none.</summary>
    private async Task<bool> CheckExportableAsync(UserAvatar look, CancellationToken cancel)
    {
        // The repair goes first, so that the restrictions are looked up for the look as the repair
        // leaves it.
        await _userAvatarService.FixUnavailableAvatarAsync(look, cancel);
        var restricted = await _userAvatarService.GetRestrictIpPartsSetListAsync(look, cancel);
        _view.ShowRestrictedPartsSets(restricted, _closetIconCache, _unLoader);
        foreach (var partsSet in look.PartsSets.Where(partsSet => restricted.Any(item => item.Id == partsSet.Id)))
            _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeViewItemExportClusterRestrictDetect(partsSet.Id, partsSet.Texture ?? ""));
        return restricted.Count == 0;
    }

    private async Task ExportAsync(string accessToken, CancellationToken cancel)
    {
        // Held until the method is left in whichever way, failure and cancellation included.
        using var saving = App.UnsavedWork.HoldSaving();
        _view.SwitchShowType(ExporterView.ShowType.Uploading);
        // The pattern does not match null, so a failed preparation skips the upload and gives the
        // general error label.
        var label = await TryPrepareAsync(cancel) is var (look, archive)
            ? await UploadAsync(accessToken, look, archive, cancel)
            : Label.ExporterPrepareUploadError;
        var message = Localizer.GetString(label);
        if (label != Label.ExporterUploadComplete)
            _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeViewItemShowErrorMessage("", message, ""));
        var dialog = await _dialogFactory.MakeNoticeDialogAsync(cancel);
        dialog.ShowDialog(message);
        _view.SwitchShowType(ExporterView.ShowType.Prepare);
    }

    /// <summary>The look as the servers have it now, which another device may have changed, and its archive. Null when a step fails.</summary>
    private async Task<(UserAvatar Look, byte[] Archive)?> TryPrepareAsync(CancellationToken cancel)
    {
        try
        {
            var response = await _avatarRepository.GetAvatarAsync(_appDataHolder.PumloId, cancel);
            if (!response.Ok)
                return null;
            // Checked again although InitializeAsync has done so, because this is a newly fetched
            // look that may have other items.
            if (await CheckExportableAsync(response.Result, cancel))
                return (response.Result, await MakeArchiveAsync(response.Result, cancel));
            // Reached only when restricted items were found. They are now listed in the view, and
            // the field is locked as it would have been at the start.
            _view.SetTokenInputFieldInteractable(false);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            // Cancellation is not caught above, so leaving the window does not count as a failed
            // export. Everything else is logged and turns into null.
            App.Log.Warning($"The avatar cannot be exported. {error}");
        }
        return null;
    }

    private async Task<byte[]> MakeArchiveAsync(UserAvatar look, CancellationToken cancel)
    {
        var parts = _partsMasterService.GetPartList(look);
        var name = AvatarPartsWithInfo.ToDefaultAvatarName(look.Name ?? "");
        // The export loads an avatar of its own, which is destroyed below even if loading fails or
        // is cancelled.
        var loader = _avatarModeratorFactory.Create();
        try
        {
            loader.Owner.Position = Backstage;
            await loader.ReloadAvatarDirectAsync(new AvatarPartsWithInfo(name, look.Id, parts), cancel);
            if (Part.IsIncludeWebLogo(parts))
                await App.Frame.Delay(WebLogoDelaySeconds, cancel);
            _view.SetProgressLimit(20);
            await App.Frame.Next(Stage.EndOfFrame, cancel);
            // Loading can end without a complete character. The exception is caught in
            // TryPrepareAsync, so an avatar that lacks clothes is not uploaded.
            if (loader.CharacterView is not CharacterView character || !loader.Loader.IsComplete)
                throw new InvalidOperationException("The look gives no character, or it lacks clothes.");
            var thumbnail = ExportIcon(loader, character);
            var vrm = await _exportService.ExportVRM(character.Owner, "avatar", facialExpressionsEnabled: true, cancel);
            // Only the finished byte arrays go to the background; the photo and the VRM are made
            // before that.
            return await App.Frame.Background(() => GenerateZip(("avatar.vrm", vrm), (ThumbnailName, thumbnail)), cancel);
        }
        finally
        {
            loader.Owner.Destroy();
        }
    }

    /// <summary>Returns a photo of the face, and also writes it to the cache folder.</summary>
    private static byte[] ExportIcon(AvatarModerator loader, CharacterView character)
    {
        foreach (var part in character.Owner.SelfAndBelow())
            part.Layer = LayerValue.HostAvatarLayer;
        // The background has an alpha of 0, so it is transparent in the PNG. A missing photo fails
        // the whole preparation.
        var photo =
            TakePhoto.Take(loader, ThumbnailParameter, Color.White with { A = 0 }, resetAvatarRotation: true)
            ?? throw new InvalidOperationException("There is no thumbnail.");
        var png = photo.Encode(ImageFormat.Png);
        // The photo is no longer needed once it is encoded, and nothing else here would destroy
        // it.
        photo.Destroy();
        var directory = Directory.CreateDirectory(Path.Combine(VrmAvatarRepository.CacheFolder, DirectoryName));
        // Overwrites the thumbnail of an earlier export.
        File.WriteAllBytes(Path.Combine(directory.FullName, ThumbnailName), png);
        return png;
    }

    private static byte[] GenerateZip(params (string Name, byte[] Bytes)[] files)
    {
        using var zip = new MemoryStream();
        // The archive writes its directory of entries when it is disposed, so this block must end
        // before the bytes are read. That also closes the stream, but ToArray still works on a
        // closed MemoryStream.
        using (var archive = new ZipArchive(zip, ZipArchiveMode.Create))
            foreach (var (name, bytes) in files)
            {
                // Disposed at the end of each pass, because an archive in Create mode allows just
                // one open entry at a time.
                using var entry = archive.CreateEntry(name).Open();
                entry.Write(bytes);
            }
        return zip.ToArray();
    }

    /// <summary>Returns the label of the message for the user.</summary>
    private async Task<string> UploadAsync(string accessToken, UserAvatar look, byte[] archive, CancellationToken cancel)
    {
        _view.SetProgressLimit(50);
        foreach (var partsSet in look.PartsSets)
            _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentExportClusterUpload(partsSet.Id, partsSet.Texture ?? ""));
        // Null means success here. Errors without a message of their own share the general one.
        return await _exportService.Upload(_appDataHolder.PumloId, accessToken, DirectoryName + ".zip", archive, ShowProgress, cancel) switch
        {
            null => Label.ExporterUploadComplete,
            ExportService.UploadErrorType.Token => Label.ExporterUploadTokenError,
            ExportService.UploadErrorType.DuplicateIdHash => Label.ExporterUploadDuplicateIdHashError,
            _ => Label.ExporterUploadError,
        };
    }

    /// <summary>
    /// Continues the limits set earlier, 20 once the avatar is loaded and 50 before the upload, so
    /// the bar moves on through 80 and 90 to 100.
    /// </summary>
    private void ShowProgress(ExportService.UploadStatus status) =>
        _view.SetProgressLimit(
            status switch
            {
                ExportService.UploadStatus.Uploadng => 80,
                ExportService.UploadStatus.Validating => 90,
                _ => 100,
            }
        );

    /// <summary>
    /// What is kept of this window if the app's work is put aside. TakeUp finds it by this type.
    /// </summary>
    private sealed record TypedToken(string Text);
}
