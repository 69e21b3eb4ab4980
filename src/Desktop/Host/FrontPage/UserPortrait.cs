using System.Text;
using Tesmira.Avatars;
using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>
/// Photographs the user's avatar whenever its look changes: for the profile picture, until the user takes one of their own, and for the front page.
/// </summary>
internal sealed class UserPortrait : IDisposable
{
    private static readonly PhotoParameter Face = new()
    {
        CameraPosition = new Vector3(0, 0, .7f),
        ResolutionWidth = 192,
        ResolutionHeight = 192,
        FocusOnHeadY = true,
        OffsetFocusingOnHeadY = .075f,
    };

    private static readonly PhotoParameter Photo = Face with
    {
        CameraPosition = new Vector3(0, 0, 1.42f),
        ResolutionWidth = 480,
        ResolutionHeight = 560,
        OffsetFocusingOnHeadY = 0,
    };

    /// <summary>The poses of the avatar on the cards of the front page.</summary>
    private static readonly string[] Poses = ["VSign", "Hooray", "ByeBye", "Flex", "Hello", "ThumbsUp"];

    private static readonly PhotoParameter Posed = Photo with
    {
        CameraPosition = new Vector3(0, 0, 1.7f),
        ResolutionWidth = 300,
        ResolutionHeight = 300,
        OffsetFocusingOnHeadY = -.05f,
    };

    /// <summary>Delay before the first photo, so that an avatar that has just appeared doesn't freeze at once.</summary>
    private const float SecondsToWait = 1;

    /// <summary>Each photo costs a few frames, so they are spread out.</summary>
    private const float SecondsBetweenPoses = 0.5f;
    private static readonly Color Background = new(.81f, .88f, .96f);

    private readonly TakePhoto _takePhoto;
    private readonly ProfileRepository _profileRepository;
    private readonly UserAvatarService _userAvatarService;
    private readonly ClosetService _closetService;
    private readonly SignUpService _signUpService;
    private readonly IErrorHandler _errorHandler;
    private readonly IDisposable _changes;
    private readonly IDisposable _closing;
    private CancellationTokenSource? _cts;
    private string _shownLook = "";

    public UserPortrait(
        AvatarService avatarService,
        AppLifecycleService appLifecycleService,
        UserAvatarService userAvatarService,
        ClosetService closetService,
        SignUpService signUpService,
        TakePhoto takePhoto,
        ProfileRepository profileRepository,
        IErrorHandler errorHandler
    )
    {
        _takePhoto = takePhoto;
        _profileRepository = profileRepository;
        _userAvatarService = userAvatarService;
        _closetService = closetService;
        _signUpService = signUpService;
        _errorHandler = errorHandler;
        // A saved look is often on stage already and isn't loaded again, so saving triggers new photos too.
        _changes = avatarService
            .LocalAvatarReloaded.AsUnitObservable()
            .Merge(userAvatarService.Saved.Do(_ => DeleteOldPhotos()))
            .Subscribe(_ => RenewAsync(CancellationTokenSourceHelper.Recreate(ref _cts)).Forget());
        _closing = appLifecycleService
            .OnClosing.Where(static _ => IsPhotoMissing)
            .Select(static _ => OwnAvatar)
            .Where(static avatar => avatar is { CharacterView: null })
            .Subscribe(avatar => LoadUnseenAsync(avatar!, CancellationTokenSourceHelper.Recreate(ref _cts)).Forget());
    }

    /// <summary>Whether the avatar on stage may show a look that the user hasn't saved yet and may still discard.</summary>
    private bool IsTryingOn => _closetService.IsWindowOpen || (_signUpService.IsSignUp && HostApp.IsViewOpen);

    /// <summary>The file of a photo, by the name of its pose; an empty name means the portrait.</summary>
    public static string FileOf(string pose) => Path.Combine(HostApp.Current.Options.UserFolder, $"avatar{pose}.png");

    /// <summary>The file that records which look the photos with poses show.</summary>
    private static string PosedLookFile => Path.Combine(HostApp.Current.Options.UserFolder, "avatar.json");

    private static bool IsPhotoMissing => Poses.Any(static pose => !File.Exists(FileOf(pose)));

    private static FrontPage Page => HostApp.Current.Get<FrontPage>();

    /// <summary>An avatar whose clothes haven't all loaded counts as another look, so that new photos are taken when they have.</summary>
    private string SavedLook =>
        ServerJson.Write(_userAvatarService.GetCurrentUserAvatar()) + (OwnAvatar?.Loader.IsComplete == false ? " lacks clothes" : "");

    private static AvatarModerator? OwnAvatar =>
        App.Scene.GetAll<AvatarModerator>().FirstOrDefault(static avatar => avatar.AvatarType == AvatarType.Local);

    public void Dispose()
    {
        _changes.Dispose();
        _closing.Dispose();
        CancellationTokenSourceHelper.SafeRelease(ref _cts);
    }

    /// <summary>Loads the avatar if the user closed the view before it appeared, so that the front page can show its photo.</summary>
    private async Task LoadUnseenAsync(AvatarModerator avatar, CancellationToken cancel)
    {
        await App.Frame.Next(cancel); // closing the view cancels running loads
        if (_userAvatarService.GetCurrentUserAvatar() is null)
            await _userAvatarService.RefreshAsync(cancel);
        if (_userAvatarService.GetCurrentUserAvatar() is { } look)
            await avatar.ReloadAvatarDirectAsync(look, cancel);
    }

    private async Task RenewAsync(CancellationToken cancel)
    {
        do
        {
            await App.Frame.Until(() => !IsTryingOn, cancel);
            await PauseUnlessHiddenAsync(SecondsToWait, cancel);
        } while (IsTryingOn);
        var look = SavedLook;
        if (look != _shownLook)
            await RenewPortraitAsync(look, cancel);
        if (!HasPosedPhotosOf(look))
            await RenewPosesAsync(look, cancel);
    }

    /// <summary>Pauses between photos, since the avatar freezes for each. Ends early when the front page hides the avatar and needs them.</summary>
    private static Task PauseUnlessHiddenAsync(float seconds, CancellationToken cancel) =>
        App.Frame.Until(static () => Page.IsShown, seconds, cancel);

    private static bool HasPosedPhotosOf(string look) => File.Exists(PosedLookFile) && File.ReadAllText(PosedLookFile) == look;

    /// <summary>Deletes the photos of an old look. The front page does without photos until there are new ones.</summary>
    private void DeleteOldPhotos()
    {
        if (HasPosedPhotosOf(SavedLook))
            return;
        _shownLook = "";
        if (_signUpService.IsSignUp)
            return;
        foreach (var pose in Poses.Append(""))
            File.Delete(FileOf(pose));
    }

    private async Task RenewPosesAsync(string look, CancellationToken cancel)
    {
        foreach (var pose in Poses)
        {
            SavePhoto(pose, await TakeWhenOnStageAsync(Posed, pose, Color.Clear, cancel), cancel);
            await PauseUnlessHiddenAsync(SecondsBetweenPoses, cancel);
        }
        Save(PosedLookFile, Encoding.UTF8.GetBytes(look), cancel);
    }

    private async Task RenewPortraitAsync(string look, CancellationToken cancel)
    {
        var png = await TakeWhenOnStageAsync(Face, "Portrait", Background, cancel);
        SavePhoto("", await TakeWhenOnStageAsync(Photo, "Portrait", Color.Clear, cancel), cancel);
        // From the file, since the user may have taken a profile photo in another program.
        var hasOwnIcon = HostSettings.Load(HostApp.Current.Options.SettingsFile, out _).HasOwnIcon;
        var response = hasOwnIcon ? APIResponse.Success : await SendAsync(png, cancel);
        if (response.Ok)
            _shownLook = look;
        else
            _errorHandler.LogError(response.Error);
        await HostApp.Current.RefreshProfileAsync();
    }

    private static void SavePhoto(string pose, byte[] png, CancellationToken cancel)
    {
        Save(FileOf(pose), png, cancel);
        Page.ShowPhotos();
    }

    /// <summary>Writes synchronously, since a renewal that replaces this one would write to the same file.</summary>
    private static void Save(string file, byte[] content, CancellationToken cancel)
    {
        cancel.ThrowIfCancellationRequested();
        try
        {
            File.WriteAllBytes(file + ".new", content);
            File.Move(file + ".new", file, overwrite: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            App.Log.Warning($"{file} cannot be kept: {error.Message}");
        }
    }

    /// <summary>Retries while the avatar is missing, for example because the stage is being cleared.</summary>
    private async Task<byte[]> TakeWhenOnStageAsync(PhotoParameter frame, string pose, Color background, CancellationToken cancel)
    {
        while (true)
        {
            if (await TakeAsync(frame, pose, background, cancel) is { } png)
                return png;
            await App.Frame.Delay(SecondsToWait, cancel);
        }
    }

    private async Task<byte[]?> TakeAsync(PhotoParameter frame, string pose, Color background, CancellationToken cancel)
    {
        var portrait = frame with
        {
            PoseF = await MyResources.LoadPoseAsync($"{pose}_F001", MyResources.FixedUnLoader, cancel),
            PoseM = await MyResources.LoadPoseAsync($"{pose}_M001", MyResources.FixedUnLoader, cancel),
        };
        var photo = await _takePhoto.TakePhotoAsync(portrait, background, resetAvatarRotation: true, cancel);
        if (photo == null)
            return null;
        var png = photo.Encode(ImageFormat.Png);
        photo.Destroy();
        return png;
    }

    private async Task<APIResponse> SendAsync(byte[] png, CancellationToken cancel)
    {
        var address = await _profileRepository.FetchImageUploadUrlAsync(cancel);
        return address.Ok
            ? await _profileRepository.UploadIconImageAsync(address.Result, "file.png", png, ProfileRepository.ShootingLocationType.Default, cancel)
            : address;
    }
}
