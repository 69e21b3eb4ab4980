/*
 * Answers a section with the user's current avatar. BindAsync starts two independent loads and
 * returns without waiting for them: one takes a full-body photo, the other fetches the look and
 * finds the worn items that the form refuses. Both put their results into _status, which the form
 * window uses for validation and sending. The closet button marks the visit in
 * FormSubmissionService and changes the window.
 */
namespace Tesmira.Features;

/// <summary>A section that sends the user's avatar. It shows a photo, the worn items that the form refuses, and a button to the closet.</summary>
public sealed class FormAvatarUploadSectionPresenter : FormSectionBasePresenter
{
    private readonly AssetBundleMemoryUnLoader _unLoader = new();

    [Authored]
    private readonly TextureImage _currentAvatarImage;

    [Authored]
    private readonly SceneObject _restricted;

    [Authored]
    private readonly SceneObject _restrictedGrid;

    [Authored]
    private readonly ObjectTemplate _restrictedItemPrefab;

    [Authored]
    private readonly Button _closetButton;

    [Authored]
    private readonly OpeningPage _opening;

    [Inject]
    private readonly FormAvatarUploadSectionStatus _status;

    [Inject]
    private readonly FormSubmissionService _formSubmissionService;

    [Inject]
    private readonly AvatarRepository _avatarRepository;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly TakePhoto _takePhoto;

    [Inject]
    private readonly ClosetIconCache _closetIconCache;

    public override FormSectionStatusBase GetSectionStatus() => _status;

    protected override Task BindAsync(FormSection section, CancellationToken cancellationToken)
    {
        // Only the first tap counts, so the way to the closet is not taken twice.
        _closetButton.Clicked.Take(1).Subscribe(_ => GoToCloset()).AddTo(this);
        // The form opens without the look and its photo, which may come late. Nothing is sent before that.
        SetupLookAsync(cancellationToken).Forget();
        SetupCurrentAvatarImageAsync(cancellationToken).Forget();
        return Task.CompletedTask;
    }

    protected override void OnDestroy()
    {
        _closetIconCache.Dispose();
        _unLoader.Dispose();
    }

    private async Task SetupCurrentAvatarImageAsync(CancellationToken cancel)
    {
        _status.AvatarTexture = await _takePhoto.TakeFullBodyPhotoAsync(cancel);
        _currentAvatarImage.ShowOwned(_status.AvatarTexture);
    }

    private async Task SetupLookAsync(CancellationToken cancel)
    {
        var look = await FetchUserAvatarAsync(cancel);
        // The worn items are checked only if the form restricts them and there is a look.
        // Otherwise the list is empty and the block of refused items is hidden.
        var refused =
            look is not null && _formSubmissionService.CurrentFormDetails!.RestrictIpItem
                ? await _userAvatarService.GetRestrictIpPartsSetListAsync(look, cancel)
                : [];
        // Written before the look, so that whoever finds CurrentAvatar set also finds the flag
        // that belongs to it.
        _status.HasRestrictedIpParts = refused.Count > 0;
        _status.CurrentAvatar = look;
        _restricted.Active = refused.Count > 0;
        foreach (var item in refused)
            _restrictedItemPrefab.Create(_restrictedGrid).Require<SubmitAvatarRestrictItemView>().UpdateThumbnail(item, _closetIconCache, _unLoader);
    }

    private async Task<UserAvatar?> FetchUserAvatarAsync(CancellationToken cancel)
    {
        var looks = await _opening.LoadAsync(_avatarRepository.FetchUserAvatarsAsync, ErrorHandler, cancel);
        // CurrentId serves as an index into Avatars. If it is out of range the look is null, and
        // the steps that need one are skipped.
        var look = looks.Avatars.ElementAtOrDefault(looks.CurrentId);
        if (look != null)
            await _userAvatarService.FixUnavailableAvatarAsync(look, cancel);
        return look;
    }

    private void GoToCloset()
    {
        // Has to be set before the transition, because the form window reads it in OnDestroy: with
        // false it would drop the form instead of keeping it for the return.
        _formSubmissionService.IsInCloset.Value = true;
        RootNavigator.GetRouter().Transition(WindowType.Closet);
    }
}
