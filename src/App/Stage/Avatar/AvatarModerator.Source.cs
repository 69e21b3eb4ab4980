namespace Tesmira.Features;

// Following a source.
public sealed partial class AvatarModerator
{
    private IAvatarSource? _source;
    private IDisposable? _sourceSubscriptions;

    // What came last while the avatar was locked.
    private SimpleFaceMotion _heldFaceMotion;
    private float? _heldRotationY;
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
        var (face, rotation, look) = (_heldFaceMotion, _heldRotationY, _heldLook);
        DropHeld();
        if (CanMove)
        {
            UpdateFacial(face);
            Controller.RootRotY = rotation ?? Controller.RootRotY;
        }
        if (look is { } wanted)
            ReloadAvatarDirect(wanted);
    }

    private void DropHeld() => (_heldFaceMotion, _heldRotationY, _heldLook) = (default, null, null);

    private void UpdateFacial(SimpleFaceMotion face)
    {
        if (face.IsValid)
            Controller.UpdateFacial(face.Position, face.Quaternion, face.Dictionary);
    }
}
