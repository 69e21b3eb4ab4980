namespace Tesmira.Features;

// Following a source.
public sealed partial class AvatarModerator
{
    private IAvatarSource? _source;
    private IDisposable? _sourceSubscriptions;

    // What came last while the avatar was locked.
    private SimpleFaceMotion _heldFaceMotion;
    private float? _heldRotationY;
    private AvatarEmoteContainer? _heldEmote;
    private UserAvatarOrParts? _heldLook;

    private bool CanMove => Controller.Initialized.CurrentValue;

    /// <summary>Follows the source from now on; null follows nobody.</summary>
    public void SetSource(IAvatarSource? source)
    {
        if (source == _source)
            return;
        _sourceSubscriptions?.Dispose();
        _sourceSubscriptions = null;
        _source = source;
        DropHeld();
        if (source is null)
            return;
        _sourceSubscriptions = Disposable.Combine(
            source.FaceMotion.Subscribe(TakeFace),
            source.AvatarRotationY.Subscribe(TakeRotation),
            source.FullMotion.Subscribe(TakeFullMotion),
            source.OnPlayAvatarEmote.Subscribe(TakeEmote),
            source.OnReloadAvatar().Subscribe(TakeLook),
            IsLocked.Subscribe(TakeLock)
        );
    }

    private void TakeFace(SimpleFaceMotion face)
    {
        if (!CanMove)
            return;
        if (IsLocked.CurrentValue)
            _heldFaceMotion = face;
        else
            UpdateFacial(face);
    }

    private void TakeRotation(float degrees)
    {
        if (!CanMove)
            return;
        if (IsLocked.CurrentValue)
            _heldRotationY = degrees;
        else
            Controller.RootRotY = degrees;
    }

    /// <summary>A sample is old by the time the lock is gone.</summary>
    private void TakeFullMotion(FullMotion? fullMotion)
    {
        if (fullMotion is null)
            Controller.EndFullMotion();
        else if (fullMotion.IsValid && !IsLocked.CurrentValue)
            Controller.UpdateFullMotion(fullMotion);
    }

    private void TakeEmote(AvatarEmoteContainer emote)
    {
        if (IsLocked.CurrentValue)
            _heldEmote = emote;
        else
            PlayAvatarEmote(emote);
    }

    private void TakeLook(UserAvatarOrParts look)
    {
        if (IsLocked.CurrentValue)
            _heldLook = look;
        else
            ReloadAvatarDirect(look);
    }

    private void TakeLock(bool isLocked)
    {
        if (isLocked)
            Controller.EndFullMotion();
        else
            TakeHeld();
    }

    private void TakeHeld()
    {
        var (face, rotation, emote, look) = (_heldFaceMotion, _heldRotationY, _heldEmote, _heldLook);
        DropHeld();
        if (CanMove)
        {
            UpdateFacial(face);
            Controller.RootRotY = rotation ?? Controller.RootRotY;
        }
        if (emote is not null)
            PlayAvatarEmote(emote);
        if (look is { } wanted)
            ReloadAvatarDirect(wanted);
    }

    private void DropHeld() => (_heldFaceMotion, _heldRotationY, _heldEmote, _heldLook) = (default, null, null, null);

    /// <summary>Plays the emote in place of any other; an avatar that nobody sees plays none.</summary>
    private void PlayAvatarEmote(AvatarEmoteContainer emote)
    {
        if (!Loader.IsVisible || Controller.Animation is not { } animation)
            return;
        _source?.HearOfEmote(emote);
        animation.EndPlayingGestureEmoteAnimations();
        foreach (var gesture in emote.GestureEmoteAnimations)
            animation.StartGestureEmoteAnimation(gesture);
    }

    private void UpdateFacial(SimpleFaceMotion face)
    {
        if (face.IsValid)
            Controller.UpdateFacial(face.Position, face.Quaternion, face.Dictionary);
    }
}
