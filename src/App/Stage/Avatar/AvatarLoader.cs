namespace Tesmira.Features;

/// <summary>
/// Shows looks at one position on stage. The old character stays while the new one is built, unless that takes long. A new load
/// cancels the previous one.
/// </summary>
public sealed class AvatarLoader : Component
{
    private const float MissingItemsRetrySeconds = 60;
    private const float MissingAvatarRetrySeconds = 10;

    /// <summary>A load waits no longer than this for the background, because guests and viewers wait for the avatar.</summary>
    private const float BackgroundTimeoutSeconds = 5;

    private readonly Subject<Original> _avatarConstructed = new();
    private readonly Subject<Unit> _beforeAvatarDeconstruct = new();

    /// <summary>The parent of the characters.</summary>
    [Authored]
    private readonly SceneObject _avatarParts;

    /// <summary>Plays where an avatar is loading. When it stops, the particles that are left still fade around the avatar.</summary>
    [Authored]
    private readonly ParticleSystem? _loadEffect;

    [Authored]
    private readonly AvatarBackground? _avatarBackground;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly CharacterViewFactory _characterViewFactory;

    [Inject]
    private readonly VrmCharacterViewFactory _vrmCharacterViewFactory;

    [Inject]
    private readonly AvatarLoadConfig _avatarLoadConfig;

    private ICharacterViewLoadContext? _characterViewLoadContext;
    private IAvatarBackground? _specifiedAvatarBackground;
    private CancellationTokenSource? _updateAvatarCts;
    private int _characterLoadVersion;
    private bool _isCharacterLoading;

    [Authored]
    public AvatarType AvatarType { get; private set; } = AvatarType.Other;

    public SceneObject AvatarParts => _avatarParts;
    public bool IsVisible => AvatarParts.Active;

    /// <summary>The character that is shown, or null.</summary>
    public ICharacterView? CharacterView => _characterViewLoadContext?.CharacterView;

    /// <summary>Whether the shown character has all items of its look, so that a picture of it may be kept.</summary>
    public bool IsComplete => _characterViewLoadContext is not CharacterViewLoadContext { Missing.Count: > 0 };

    /// <summary>Emits after each character that was built.</summary>
    public Observable<Original> OnAvatarConstructed => _avatarConstructed;

    /// <summary>Emits before the shown character is removed.</summary>
    public Observable<Unit> OnBeforeAvatarDeconstruct => _beforeAvatarDeconstruct;

    public void SetVisibility(bool visible)
    {
        AvatarParts.Active = visible;
        if (_loadEffect != null)
            _loadEffect.Owner.Active = visible;
    }

    /// <summary>Sets what shows the background in place of the stage's own; null goes back to the stage's.</summary>
    public void SetAvatarBackground(IAvatarBackground? background) => _specifiedAvatarBackground = background;

    /// <summary>The skeleton of a character that was built from parts, or null.</summary>
    public CharacterSkeleton? GetBaseCharacterSkeleton() => CharacterView?.GetSkeleton() as CharacterSkeleton;

    public void ResetTransform()
    {
        Owner.LocalPosition = Vector3.Zero;
        Owner.LocalRotation = Quaternion.Identity;
    }

    /// <summary>Shows the loading effect if no avatar stands here.</summary>
    public void ShowLoadEffectIfNeeded()
    {
        if (CharacterView is null)
            SetLoadEffect(true);
    }

    public void HideLoadEffectIfNeeded()
    {
        if (!_isCharacterLoading)
            SetLoadEffect(false);
    }

    /// <summary>Shows a character that wears these parts.</summary>
    /// <param name="forceReload">Builds a new character even if new colours and sizes on the current one would do.</param>
    public Task ReloadAvatarAsync(IReadOnlyList<Part> parts, bool forceReload, CancellationToken cancellationToken)
    {
        if (_characterViewLoadContext is VrmCharacterViewLoadContext)
            DisposeCharacterView();
        return ReloadAsync(parts, (character, cancel) => ReloadCharacterAsync(character, forceReload, cancel), cancellationToken);
    }

    /// <summary>Shows a VRM character, and of the parts only the background and the floor.</summary>
    public Task ReloadAvatarAsync(IReadOnlyList<Part> parts, VrmAvatarInfo vrmAvatarInfo, CancellationToken cancellationToken)
    {
        if (_characterViewLoadContext is CharacterViewLoadContext)
            DisposeCharacterView();
        return ReloadAsync(
            parts,
            (_, cancel) => BuildAsync(async () => await _vrmCharacterViewFactory.CreateCharacterViewAsync(vrmAvatarInfo, cancel), cancel),
            cancellationToken
        );
    }

    /// <summary>Removes the character.</summary>
    public void ReleaseAvatar()
    {
        DisposeCharacterView();
        if (_avatarBackground != null)
            _avatarBackground.Clear(AvatarType);
        CancellationTokenSourceHelper.SafeRelease(ref _updateAvatarCts);
    }

    protected override void OnDestroy() => ReleaseAvatar();

    private async Task ReloadAsync(
        IReadOnlyList<Part> parts,
        Func<IReadOnlyList<Part>, CancellationToken, Task> reloadCharacter,
        CancellationToken cancellationToken
    )
    {
        var newest = CancellationTokenSourceHelper.Recreate(ref _updateAvatarCts);
        using var ending = CancellationTokenSource.CreateLinkedTokenSource(newest, cancellationToken);
        try
        {
            var byIsBackground = parts.ToLookup(part => part.Slot is Slot.Background or Slot.Floor);
            var backgroundLoader = _specifiedAvatarBackground ?? (_avatarBackground != null ? _avatarBackground : null);
            var background = backgroundLoader?.ReloadAsync(AvatarType, byIsBackground[true], newest) ?? Task.CompletedTask;
            await Task.WhenAll(AwaitBackgroundAsync(background, ending.Token), reloadCharacter([.. byIsBackground[false]], ending.Token));
            // Viewers see only the broadcaster's card until this is true, so it does not wait for a background that is late.
            if (AvatarType == AvatarType.Remote0 && !background.IsCompleted)
                _avatarService.UpdateRemote0BackgroundConstructionStatus(true);
        }
        finally
        {
            ending.Cancel();
        }
    }

    /// <summary>A background that takes longer is still shown when it has loaded, unless another look is loaded before.</summary>
    private async Task AwaitBackgroundAsync(Task background, CancellationToken cancellationToken)
    {
        if (await background.Within(BackgroundTimeoutSeconds, cancellationToken))
            await background;
        else
            background.Forget();
    }

    /// <param name="keepsOld">Keeps the old character until the new one is there, for a load that the user did not ask for.</param>
    private async Task ReloadCharacterAsync(IReadOnlyList<Part> parts, bool forceReload, CancellationToken cancellationToken, bool keepsOld = false)
    {
        cancellationToken.ThrowIfCancellationRequested();
        if (parts.Count == 0)
            return;
        if (!forceReload && _characterViewLoadContext is CharacterViewLoadContext shown && shown.IsCompatibleParts(parts))
            shown.UpdateCharacterView(parts);
        else
            await BuildAsync(
                async () =>
                    await _characterViewFactory.CreateCharacterViewAsync(parts, Owner.Get<SkinColor>(), cancellationToken, mayLackItems: true),
                cancellationToken,
                keepsOld
            );
        // Also when only colours have changed: this load has cancelled the wait for missing items that the last one began.
        if (_characterViewLoadContext is CharacterViewLoadContext { Missing: { Count: > 0 } missing })
            ReloadWithMissingItemsAsync(parts, missing, _updateAvatarCts!.Token).Forget();
        else if (CharacterView is null)
            RetryLaterAsync(parts, _updateAvatarCts!.Token).Forget();
        _avatarService.RelayAvatarReloaded(AvatarType);
    }

    /// <summary>Loads the look again when some of its missing items have become available, unless another look is loaded before.</summary>
    private async Task ReloadWithMissingItemsAsync(IReadOnlyList<Part> parts, IReadOnlyList<Part> missing, CancellationToken untilNextLook)
    {
        using var unLoader = new AssetBundleMemoryUnLoader();
        bool[] areAvailable;
        do
        {
            await App.Frame.Delay(MissingItemsRetrySeconds, untilNextLook);
            areAvailable = await Task.WhenAll(missing.Select(part => _characterViewFactory.CanLoadAsync(part, unLoader, untilNextLook)));
        } while (!areAvailable.Contains(true));
        // Items that are still missing are requested again. That takes long, so the current character stays meanwhile.
        await ReloadCharacterAsync(parts, forceReload: true, untilNextLook, keepsOld: true);
    }

    /// <summary>Tries again when not even the body could be loaded, because nobody else would.</summary>
    private async Task RetryLaterAsync(IReadOnlyList<Part> parts, CancellationToken untilNextLook)
    {
        await App.Frame.Delay(MissingAvatarRetrySeconds, untilNextLook);
        await App.Frame.Until(() => IsVisible, untilNextLook);
        await ReloadCharacterAsync(parts, forceReload: true, untilNextLook);
    }

    private async Task BuildAsync(Func<Task<ICharacterViewLoadContext?>> create, CancellationToken cancellationToken, bool keepsOld = false)
    {
        var version = ++_characterLoadVersion;
        _isCharacterLoading = true;
        _avatarService.SetLoadingStatus(AvatarType, true);
        try
        {
            var creation = create();
            // Cancelling ends the creation itself, whose character has to be released then.
            var isQuick = await creation.Within((float)_avatarLoadConfig.ReleaseDelay.TotalSeconds, CancellationToken.None);
            if (!keepsOld && !isQuick && !cancellationToken.IsCancellationRequested)
            {
                // Users who dress their avatar go on seeing it, however long an item takes.
                if (AvatarType != AvatarType.Local)
                    ReleaseCharacterView();
                SetLoadEffect(true);
            }
            var context = await creation;
            if (cancellationToken.IsCancellationRequested)
            {
                // The character was complete before the factory noticed the cancellation.
                context?.Dispose();
                cancellationToken.ThrowIfCancellationRequested();
            }
            DisposeCharacterView();
            _characterViewLoadContext = context;
            Show(CharacterView);
        }
        finally
        {
            if (version == _characterLoadVersion)
            {
                _isCharacterLoading = false;
                SetLoadEffect(false);
                _avatarService.SetLoadingStatus(AvatarType, false);
            }
        }
    }

    private void Show(ICharacterView? view)
    {
        if (view is null)
            return;
        view.Transform.SetParent(AvatarParts, Keep.Local);
        // This layer lets the reveal of a gacha draw show the owner of the live and no other avatar.
        var layer = AvatarType is AvatarType.Local or AvatarType.Remote0 ? LayerValue.HostAvatarLayer : LayerValue.DefaultLayer;
        foreach (var part in view.Transform.SelfAndBelow())
            part.Layer = part.Layer is LayerValue.GiftLayer or LayerValue.GiftOnlyLayer ? LayerValue.GiftOnlyLayer : layer;
        if (AvatarType == AvatarType.Local)
            _avatarService.LocalAvatarOnceConstructed.Value = true;
        _avatarConstructed.OnNext(view.Original);
    }

    /// <summary>Removes the character. Its assets stay in memory, because the next one may need the same.</summary>
    private void ReleaseCharacterView()
    {
        if (CharacterView is not { } view)
            return;
        _beforeAvatarDeconstruct.OnNext(Unit.Default);
        // The object is only destroyed at the end of the frame, and nobody may find it here until then.
        view.Transform.Active = false;
        view.Transform.SetParent(null, Keep.Local);
        if (_characterViewLoadContext is CharacterViewLoadContext context)
            context.ReleaseCharacterView();
        else
            DropContext();
    }

    private void DisposeCharacterView()
    {
        ReleaseCharacterView();
        DropContext();
    }

    private void DropContext()
    {
        _characterViewLoadContext?.Dispose();
        _characterViewLoadContext = null;
    }

    private void SetLoadEffect(bool visible)
    {
        if (_loadEffect == null || _loadEffect.IsPlaying == visible)
            return;
        if (visible)
            _loadEffect.Play();
        else
            _loadEffect.Stop();
    }
}
