/*
 * Updates or clears the avatars of a talk's members whenever the talk changes or the stage is
 * reset.
 */
namespace Tesmira.Features;

// The members of a talk, who stand beside the stage.
public sealed partial class AvatarPresenter
{
    [Inject]
    private readonly VosselService _vosselService;

    [Inject]
    private readonly VosselAvatarService _vosselAvatarService;

    private void StartTalk() => _vosselService.Vossel.Subscribe(_ => UpdateVosselStatus()).AddTo(this);

    private void ResetTalk()
    {
        _vosselAvatarService.Setup(_avatarSource);
        UpdateVosselStatus();
    }

    private void UpdateVosselStatus()
    {
        // Changes during suspension are dropped, not queued. ResetTalk catches up if the flag is
        // cleared first, as the current value is read here.
        if (_isSuspended)
            return;
        if (_vosselService.IsActive)
            _vosselAvatarService.UpdateStatus(_vosselService.Vossel.CurrentValue);
        else
            _vosselAvatarService.Clear();
    }
}
