namespace Tesmira.Features;

// Following an avatar source, which says how the avatar moves and what it wears.
public sealed partial class AvatarModerator
{
    [Inject]
    private readonly AvatarEmoteSender _avatarEmoteSender;

    [Inject]
    private readonly ElasticMotionSyncService _elasticMotionSyncService;

    private IAvatarEmoteHandler? _emoteHandler;
    private bool _isDefaultFacePosAndRotOverwrite;
    private IAvatarSource? _source;
    private IDisposable? _sourceSubscriptions;

    // The last values that came from the source while the avatar was locked. They are applied when it is unlocked.
    private SimpleFaceMotion _heldFaceMotion;
    private float? _heldRotationY;
    private PlayAvatarEmoteParameter? _heldEmote;
    private UserAvatarOrParts? _heldLook;

    /// <summary>How many seconds the emotes of the next source wait, so that two who make the same gesture are no copies of each other.</summary>
    public float EmoteDelay { private get; set; }

    /// <summary>
    /// Whether this is the user's own avatar, and a camera tracks them whole: their device sends its bones to the others as they are, bent towards the
    /// user's own view.
    /// </summary>
    public bool SendsBones => _source?.IsVrik.CurrentValue == true;

    private bool CanMove => Controller.Initialized.CurrentValue;

    /// <summary>Samples of the body are not held: they are old by the time the lock is gone.</summary>
    private bool CanApplyBodyMotion => CanMove && !IsLocked.CurrentValue;

    /// <summary>Follows the source from now on; null follows nobody.</summary>
    public void SetSource(IAvatarSource? source)
    {
        if (source == _source)
            return;
        _sourceSubscriptions?.Dispose();
        _sourceSubscriptions = null;
        _source = source;
        ClearHeld();
        if (source is null)
            return;
        var emotes = source.OnPlayAvatarEmote();
        if (EmoteDelay > 0)
            emotes = emotes.Delay(TimeSpan.FromSeconds(EmoteDelay));
        _sourceSubscriptions = Disposable.Combine(
            source.FaceMotion.Where(_ => CanMove).Subscribe(ApplyOrHoldFace),
            source.FullIKMotion.WhereNotNull().Where(_ => CanApplyBodyMotion && source.IsVrik.CurrentValue).Subscribe(Controller.UpdateFullIK),
            source.FullMotion.Where(_ => CanApplyBodyMotion && !source.IsVrik.CurrentValue).Subscribe(ApplyFullMotion),
            source.AvatarRotationY.Where(_ => CanMove).Subscribe(ApplyOrHoldRotation),
            emotes.Where(_ => CanMove).Subscribe(PlayOrHoldEmote),
            source.OnReloadAvatar().Subscribe(LoadOrHoldLook),
            Observable.Merge(source.IsVrik, source.IsFullMotion, IsLocked).Subscribe(_ => UpdateFullBodyMode()),
            IsLocked.Where(static isLocked => !isLocked).Subscribe(_ => ApplyHeld())
        );
    }

    /// <summary>Sets the handler that may refuse emotes; null allows them all.</summary>
    public void SetEmoteHandler(IAvatarEmoteHandler? emoteHandler) => _emoteHandler = emoteHandler;

    /// <summary>Holds the head straight; the expression still follows the source.</summary>
    public void SwitchDefaultFacePosAndRotOverwriteMode(bool isOverwrite) => _isDefaultFacePosAndRotOverwrite = isOverwrite;

    /// <summary>Shows a neutral face, here and to viewers.</summary>
    public void ResetFacialWithNetwork() => UpdateFacialWithNetwork(Vector3.Zero, AvatarController.NeutralFace, BlendShapeLocation.DictionaryZero());

    /// <summary>Shows a face, here and to viewers. Does nothing for an avatar without an owner.</summary>
    public void UpdateFacialWithNetwork(Vector3 position, Quaternion quaternion, IReadOnlyDictionary<string, float> dictionary)
    {
        if (string.IsNullOrEmpty(Controller.PumloId))
            return;
        UpdateFacial(new SimpleFaceMotion(position, quaternion, dictionary));
        _elasticMotionSyncService.GetCurrentAvatarMotionTrackBuilder(Controller.PumloId)?.EnqueueAvatarFaceMotion(position, quaternion, dictionary);
    }

    private void ApplyOrHoldFace(SimpleFaceMotion face)
    {
        if (IsLocked.CurrentValue)
            _heldFaceMotion = face;
        else
            UpdateFacial(face);
    }

    private void ApplyOrHoldRotation(float degrees)
    {
        if (IsLocked.CurrentValue)
            _heldRotationY = degrees;
        else
            Controller.RootRotY = degrees;
    }

    private void ApplyFullMotion(FullMotion? fullMotion)
    {
        if (fullMotion is { IsValid: true })
            Controller.UpdateFullMotion(fullMotion);
    }

    private void PlayOrHoldEmote(PlayAvatarEmoteParameter emote)
    {
        if (IsLocked.CurrentValue)
            _heldEmote = emote;
        else
            PlayAvatarEmote(emote);
    }

    private void LoadOrHoldLook(UserAvatarOrParts look)
    {
        if (IsLocked.CurrentValue)
            _heldLook = look;
        else if (!IsWorn(look))
            ReloadAvatarDirect(look);
    }

    private void ApplyHeld()
    {
        var face = _heldFaceMotion;
        var rotation = _heldRotationY;
        var emote = _heldEmote;
        var look = _heldLook;
        ClearHeld();
        if (CanMove)
        {
            UpdateFacial(face);
            Controller.RootRotY = rotation ?? Controller.RootRotY;
            if (emote is { } heldEmote)
                PlayAvatarEmote(heldEmote);
        }
        if (look is { } heldLook && !IsWorn(heldLook))
            ReloadAvatarDirect(heldLook);
    }

    private void ClearHeld()
    {
        _heldFaceMotion = default;
        _heldRotationY = null;
        _heldEmote = null;
        _heldLook = null;
    }

    private void UpdateFullBodyMode()
    {
        if (_source is null)
            return;
        var isFree = !IsLocked.CurrentValue;
        var isVrik = _source.IsVrik.CurrentValue;
        Controller.SwitchFullMotion(isFree && !isVrik && _source.IsFullMotion.CurrentValue);
        Controller.SwitchVrIk(isFree && isVrik);
    }

    /// <summary>Plays the emote in place of any other; an avatar that nobody sees plays none.</summary>
    private void PlayAvatarEmote(PlayAvatarEmoteParameter emote)
    {
        if (!Loader.IsVisible || _emoteHandler?.CanPlayAvatarEmote(emote) == false)
            return;
        if (_source is { IsLocalSource: true })
            _avatarEmoteSender.SendAvatarEmote(emote);
        var container = emote.AvatarEmoteContainer;
        if (emote.EmoteKind == AvatarEmoteKind.GestureEmote)
        {
            Controller.Animation!.EndPlayingGestureEmoteAnimations();
            Controller.Animation.StartGestureAnimations(container.GestureEmoteAnimationParameters.Select(gesture => gesture.Animation));
        }
        else if (container.WholeEmoteAnimationParameter != null)
            Controller.SequenceAnimation!.PlayAsync(container.WholeEmoteAnimationParameter, enableLoop: false, Lifetime).Forget();
        else
            Controller.SequenceAnimation!.Stop();
    }

    private void UpdateFacial(SimpleFaceMotion face)
    {
        if (!face.IsValid)
            return;
        if (_isDefaultFacePosAndRotOverwrite)
            Controller.UpdateFacial(Vector3.Zero, AvatarController.NeutralFace, face.Dictionary);
        else
            Controller.UpdateFacial(face.Position, face.Quaternion, face.Dictionary);
    }
}
