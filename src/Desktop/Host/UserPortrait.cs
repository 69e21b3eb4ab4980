/*
 * Photographs the face of the local avatar and uploads it as the profile icon when a reload brings
 * a look other than the last one uploaded. Each reload starts RenewAsync with a new token from
 * _cts; it waits, compares the looks, gets a picture from TakeAsync and hands it to SendAsync. The
 * uploaded look is kept only in memory, so a new instance uploads again after its first reload.
 */
using Tesmira.Avatars;
using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>
/// Keeps the picture by which others know the user: the face of their avatar, taken again when the avatar has another look.
/// </summary>
internal sealed class UserPortrait : IDisposable
{
    private const int Size = 192;

    /// <summary>Whoever has just appeared is left to move in peace first.</summary>
    private const float SecondsToWait = 1;
    private static readonly Color Background = new(.81f, .88f, .96f);

    private readonly TakePhoto _takePhoto;
    private readonly ProfileRepository _profileRepository;
    private readonly UserAvatarService _userAvatarService;
    private readonly IErrorHandler _errorHandler;
    private readonly IDisposable _reloads;
    private CancellationTokenSource? _cts;
    private string _shownLook = "";

    public UserPortrait(
        AvatarService avatarService,
        UserAvatarService userAvatarService,
        TakePhoto takePhoto,
        ProfileRepository profileRepository,
        IErrorHandler errorHandler
    )
    {
        (_takePhoto, _profileRepository, _userAvatarService, _errorHandler) = (takePhoto, profileRepository, userAvatarService, errorHandler);
        _reloads = avatarService.LocalAvatarReloaded.Subscribe(_ => RenewAsync(CancellationTokenSourceHelper.Recreate(ref _cts)).Forget());
    }

    public void Dispose()
    {
        _reloads.Dispose();
        CancellationTokenSourceHelper.SafeRelease(ref _cts);
    }

    private async Task RenewAsync(CancellationToken cancel)
    {
        await App.Frame.Delay(SecondsToWait, cancel);
        // Read before the photo is taken: if the avatar changes during the upload, the older look
        // is remembered, and the next reload still counts as a change.
        var look = ServerJson.Write(_userAvatarService.GetCurrentUserAvatar());
        // The look is compared first, so an unchanged avatar costs no photo. Without a photo
        // nothing is remembered, and the next reload tries again.
        if (look == _shownLook || await TakeAsync(cancel) is not { } png)
            return;
        var sent = await SendAsync(png, cancel);
        // After a failed upload the old look stays, so the next reload sends a picture even if the
        // avatar is the same. Nothing retries before that.
        if (sent.Ok)
            _shownLook = look;
        else
            _errorHandler.LogError(sent.Error);
    }

    private async Task<byte[]?> TakeAsync(CancellationToken cancel)
    {
        var portrait = new PhotoParameter
        {
            PoseF = await MyResources.LoadPoseAsync("Portrait_F001", MyResources.FixedUnLoader, cancel),
            PoseM = await MyResources.LoadPoseAsync("Portrait_M001", MyResources.FixedUnLoader, cancel),
            CameraPosition = new Vector3(0, 0, .7f),
            ResolutionWidth = Size,
            ResolutionHeight = Size,
            FocusOnHeadY = true,
            OffsetFocusingOnHeadY = .075f,
        };
        var photo = await _takePhoto.TakePhotoAsync(portrait, Background, resetAvatarRotation: true, cancel);
        if (photo == null)
            return null;
        var png = photo.Encode(ImageFormat.Png);
        // The photo is destroyed only once it has been encoded; from here on the PNG bytes are all
        // that is needed.
        photo.Destroy();
        return png;
    }

    private async Task<APIResponse> SendAsync(byte[] png, CancellationToken cancel)
    {
        var address = await _profileRepository.FetchImageUploadUrlAsync(cancel);
        // If no upload address was obtained, that failed response is itself returned, so the
        // caller logs its error.
        return address.Ok
            ? await _profileRepository.UploadIconImageAsync(address.Result, "file.png", png, ProfileRepository.ShootingLocationType.Default, cancel)
            : address;
    }
}
