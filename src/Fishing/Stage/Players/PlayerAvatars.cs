/*
 * Keeps one avatar per player in step with the player list and plays the scene in which a player
 * leaves. After Initialize, a change of players leads to UpdateAvatar, which hands the ids to the
 * avatar service, hides the newcomers and listens for their characters being built. A departure
 * leads to PlayExitAnimation, which marks the id as exiting, animates the body, then runs
 * UpdateAvatar and announces PlayerExit. The set of exiting ids ties the two together, since no
 * update goes ahead while it holds an id. Subscriptions and waits end with the game's token, so
 * Initialize has to come first.
 */
namespace Tesmira.Fishing;

/// <summary>The players' avatars: which exist, whether they show, and how they leave.</summary>
public sealed class PlayerAvatars(PlayerManager playerManager, MultiGameAvatarService avatarService, ScreenTransitionManager screenTransitionManager)
{
    private const float ExitSeconds = 2.5f;
    private static readonly Vector3 ExitOffset = new(0, 3, 0);

    private readonly CompositeDisposable _avatarSubscriptions = [];
    private readonly HashSet<string> _exiting = [];
    private List<MultiGameAvatar> _cachedAvatarList = [];
    /// <summary>
    /// The service's avatars as the last UpdateAvatar left them. An avatar missing from this list
    /// counts as new and is hidden.
    /// </summary>
    private List<MultiGameAvatar> _lastAvatars = [];
    private CancellationToken _game;

    /// <summary>An avatar whose character was built or rebuilt.</summary>
    public Subject<MultiGameAvatar> Prepared { get; } = new();

    /// <summary>The id of a player whose avatar was built or rebuilt.</summary>
    public Subject<string> PlayerAvatarAppearanceSubject { get; } = new();

    /// <summary>The id of a player whose avatar has finished leaving.</summary>
    public Subject<string> PlayerExit { get; } = new();

    public static void SetLayerRecursively(SceneObject root, int layer)
    {
        foreach (var part in root.SelfAndBelow())
            part.Layer = layer;
    }

    public static SceneObject? GetHeadTransform(SceneObject avatar) => avatar.GetBelow<CharacterView>(inactiveToo: true)?.GetTransform("Head");

    /// <summary>
    /// Switches the parts on the loader itself and reports true regardless, unlike the overload
    /// that takes a player's id, whose result tells whether there was an avatar to show.
    /// </summary>
    public static bool ShowAvatar(AvatarLoader loader)
    {
        loader.AvatarParts.Active = true;
        return true;
    }

    public static bool HideAvatar(AvatarLoader loader)
    {
        loader.AvatarParts.Active = false;
        return true;
    }

    /// <summary>Called after the players have been initialised: they are up to date before their avatars follow.</summary>
    public void Initialize(CancellationToken game)
    {
        _game = game;
        playerManager.PlayerLeftSubject.Subscribe(id => PlayExitAnimation(id).Forget()).RegisterTo(game);
        playerManager.PlayersChange.WhereNotNull().Subscribe(_ => UpdateAvatar().Forget()).RegisterTo(game);
        _avatarSubscriptions.RegisterTo(game);
    }

    /// <summary>Makes an avatar for each player. A new one stays hidden until a screen shows it.</summary>
    public async Task UpdateAvatar()
    {
        // The service gets the new player list only once the last exit is over, so a body is not
        // taken away in the middle of its animation.
        if (GetIsPlayerExiting())
            await App.Frame.Until(() => !GetIsPlayerExiting(), _game);
        // Avatars that stay are subscribed again below. Without this, each update would add
        // another set of handlers to them.
        _avatarSubscriptions.Clear();
        avatarService.UpdateStatus(playerManager.GetExistsPlayersPumloIds().ConvertAll(id => new CollabUser(id)));
        foreach (var avatar in avatarService.Avatars.CurrentValue)
        {
            var isNew = !_lastAvatars.Contains(avatar);
            if (isNew)
                avatar.Hide();
            // A reactive property replays its value, so an avatar that is already ready is
            // prepared at once, and again on each later update.
            // VodoAvatarController.AttachAnimator then keeps the entry it has for the same avatar.
            avatar.IsReady.Where(ready => ready).Take(1).Subscribe(_ => Prepare(avatar)).AddTo(_avatarSubscriptions);
            avatar
                .Avatar.OnAvatarConstructed.Subscribe(_ =>
                {
                    Prepare(avatar);
                    PlayerAvatarAppearanceSubject.OnNext(avatar.PumloId);
                })
                .AddTo(_avatarSubscriptions);
            // A character whose parts are still loaded was built at once, before anybody could listen.
            if (isNew && avatar.IsReady.CurrentValue)
                PlayerAvatarAppearanceSubject.OnNext(avatar.PumloId);
        }
        MakeAvatarList(isUpdate: true);
        // Stored only after the loop, which has to compare with the list of the update before.
        _lastAvatars = [.. avatarService.Avatars.CurrentValue];
    }

    /// <summary>The owner's avatar, then those of the guests in their order; none without the owner's.</summary>
    public List<MultiGameAvatar> MakeAvatarList(bool isUpdate)
    {
        // Without isUpdate the cached list is returned as it stands, even if avatars have gone
        // since. Members whose avatar is missing or no longer alive are left out, so positions in
        // the list can differ from those among the live members.
        if (isUpdate)
            _cachedAvatarList = AvatarOf(playerManager.GetHostVodoPumloId()) is null
                ? []
                : [.. playerManager.GetLiveMemberPumloIds().Select(AvatarOf).OfType<MultiGameAvatar>()];
        return _cachedAvatarList;
    }

    public async Task PlayExitAnimation(string pumloId)
    {
        // Add returns false for an id that is already leaving, so a second call neither restarts
        // the animation nor fires PlayerExit again. A player without an avatar leaves without the
        // event too.
        if (GetAvatarControllerTransformByPumloId(pumloId) is not { } body || !_exiting.Add(pumloId))
            return;
        try
        {
            body.Find("Shadows")?.Active = false;
            if (screenTransitionManager.CurrentScreenType.CurrentValue == ScreenType.Marina && App.Scene.Get<MarinaAvatarView>() is { } marina)
                await marina.PlayEffectOnExit(pumloId, body);
            else
            {
                // The farewell returns after 0.7 seconds but hides the avatar 1.4 seconds after
                // its start. The avatar therefore vanishes about 0.7 seconds into the rise of 2.5,
                // and the whole exit takes about 3.2 seconds.
                await (App.Scene.Get<VodoAvatarController>()?.PlayFarewell(pumloId, body) ?? Task.CompletedTask);
                await body.MoveTo(body.LocalPosition + ExitOffset, ExitSeconds).With(Ease.InOutSine).Finished(_game);
            }
        }
        finally
        {
            // This must come before UpdateAvatar, which waits for the set to be empty and would
            // otherwise wait for this very exit. Being in the finally block, it also frees later
            // updates when the animation fails or is cancelled.
            _exiting.Remove(pumloId);
        }
        // The marina effect and the farewell are not given the game's token, so the end of the
        // game is checked here before the avatars are touched.
        _game.ThrowIfCancellationRequested();
        // If another player is still leaving, this waits for them as well, and PlayerExit for this
        // id comes correspondingly later.
        await UpdateAvatar();
        PlayerExit.OnNext(pumloId);
    }

    public bool GetIsPlayerExiting() => _exiting.Count > 0;

    public bool IsExiting(string pumloId) => _exiting.Contains(pumloId);

    public bool ShowAvatar(string pumloId) => ShowOn(Layer.Default, AvatarOf(pumloId));

    public bool HideAvatar(string pumloId)
    {
        var avatar = AvatarOf(pumloId);
        avatar?.Hide();
        return avatar is not null;
    }

    public bool GetAvatarVisibility(string pumloId) => AvatarOf(pumloId)?.Avatar.Loader.IsVisible ?? false;

    /// <summary>Shows the avatar of a guest who waits in the harbour, but only to the camera that draws their icon.</summary>
    /// <exception cref="TimeoutException">It has no character within a second.</exception>
    public async Task ShowMarinaAvatar(string pumloId)
    {
        if (AvatarOf(pumloId) is not { } avatar)
            return;
        // The wait ends early if the avatar is destroyed meanwhile. The head serves as the sign
        // that a character has been built.
        if (!await App.Frame.Until(() => avatar != null && GetHeadTransform(avatar.Owner) is not null, 1, _game))
            throw new TimeoutException($"The avatar of {pumloId} is not built.");
        avatar.Owner.Active = ShowOn(Layer.MultiGame, avatar);
    }

    public SceneObject? GetAvatarTransform(string pumloId) => AvatarOf(pumloId)?.Owner;

    public SceneObject? GetAvatarControllerTransformByPumloId(string pumloId) => AvatarOf(pumloId)?.Avatar.Owner;

    public Original GetAvatarOriginal(string pumloId) => OriginalOf(AvatarOf(pumloId));

    public List<Original> GetAvatarOriginals() => [.. avatarService.Avatars.CurrentValue.Select(OriginalOf)];

    public VodoAnimationName.AvatarAnimationType GetAnimationType(string pumloId) =>
        VodoAvatarController.GetAnimationType(GetAvatarOriginal(pumloId));

    public bool ResetSelfFacial()
    {
        var avatar = AvatarOf(playerManager.GetSelfVodoPlayerPumloId());
        avatar?.Avatar.ResetFacialWithNetwork();
        return avatar is not null;
    }

    /// <summary>
    /// Looks through inactive objects too, so a hidden avatar still reports its body. Without an
    /// avatar or a character the result is Undefined, which GetAnimationType turns into Ignore.
    /// </summary>
    private static Original OriginalOf(MultiGameAvatar? avatar) =>
        avatar?.Owner.GetBelow<CharacterView>(inactiveToo: true)?.Original ?? Original.Undefined;

    private static bool ShowOn(string layer, MultiGameAvatar? avatar)
    {
        if (avatar == null)
            return false;
        SetLayerRecursively(avatar.Avatar.Owner, App.Layers.IndexOf(layer));
        avatar.Show();
        return true;
    }

    /// <summary>
    /// Treats an avatar that is no longer alive like a missing one, so callers need to test for
    /// null only.
    /// </summary>
    private MultiGameAvatar? AvatarOf(string pumloId) => avatarService.GetMultiGameAvatar(pumloId) is { Alive: true } avatar ? avatar : null;

    private void Prepare(MultiGameAvatar avatar)
    {
        MakeAvatarList(isUpdate: true);
        Prepared.OnNext(avatar);
    }
}
