/*
 * Runs the part that the samples share: the bindings, the start of the world's managers, and
 * walking and jumping for avatars. Initialize is the entry; it takes the context, sets up the
 * managers, registers the subclass's Storage, subscribes SetupAvatar and calls SetupEvents near
 * the end. A subclass supplies Storage, Guide and SetupEvents, and extends SetupAvatar by calling
 * the base first. Subscriptions for the whole game go into Subscriptions and end in Dispose, while
 * those of one avatar are tied to its root.
 */
using System.Text.Json;

namespace Tesmira.Worlds;

public abstract class SampleGameInstaller<TRunner> : Installer
    where TRunner : SampleGameRunner
{
    public override void InstallBindings()
    {
        WorldFrameworkInstaller.Install<SampleGameContext, SampleGameContextFactory, TRunner, ExperimentalWorldMessageManager>(Container);
        // Bound for all samples, though the runner with the blocks asks for none.
        Container.Bind<SampleExtras>().Single();
    }
}

/// <summary>The minimum that a world needs: everybody can walk and jump. Each sample adds one piece of state that the owner holds and all show.</summary>
public abstract class SampleGameRunner(WorldManagers managers, DebugTolvaneConfig debugConfig) : IWorldGameRunner<SampleGameContext>, IDisposable
{
    public const int StoragePersistentMessageType = 101;
    /// <summary>
    /// Has to differ from the ids of the subclasses' own pipes, which use 101 and 102.
    /// </summary>
    public const int JumpMessageId = 110;

    private const int MaxVisitors = 999;
    private const float SpawnRadius = 1.5f;
    private const float MaxSide = 0.95f;

    /// <summary>Its multiples are spread evenly, however many there are.</summary>
    private const float GoldenRatio = 0.618f;

    private readonly CancellationTokenSource _disposed = new();

    protected WorldManagers Managers => managers;
    protected DebugTolvaneConfig DebugConfig => debugConfig;
    protected CompositeDisposable Subscriptions { get; } = [];
    protected SampleGameContext Context { get; private set; } = null!;
    protected SampleStageView StageView => Context.GameStageView;
    protected abstract IWorldPersistentMessage Storage { get; }

    /// <summary>The label of what one does here, for who arrives.</summary>
    protected abstract string Guide { get; }
    protected virtual bool JumpsInTheAir => false;

    public void Initialize(bool isOwner, SampleGameContext context, JsonElement? prevGamePhase)
    {
        // Comes first, because StageView and the subclasses reach everything through it.
        Context = context;
        context.CollabHelper?.SetCameraZoomerEnable(false);
        // Undoes the line above when the runner is disposed, so that the zoomer does not stay off
        // after the world.
        Subscriptions.Add(Disposable.Create(() => context.CollabHelper?.SetCameraZoomerEnable(true)));
        managers.AvatarLoader.SetRootPrefab(context.PlayerPrefab);
        debugConfig.AvatarLoadMode.Subscribe(mode => managers.AvatarLoader.LoadMode = mode).AddTo(Subscriptions);
        StageView.Owner.Active = true;
        managers.Setup(isOwner, prevGamePhase, context.CollabHelper?.GetGesture());
        managers.Match.UpdateVisitorSetting(allowVisitor: true, MaxVisitors);
        // Storage must give the same object each time: this registration and the subclass's
        // subscriptions have to concern the same state.
        managers.PersistentMessages.Register(StoragePersistentMessageType, Storage);

        // An avatar that is already there can reach SetupAvatar now, before SetupEvents has run,
        // so an override must not count on what SetupEvents does.
        managers.Avatars.PresentAndAddedAvatars.Subscribe(SetupAvatar).AddTo(Subscriptions);
        managers
            .Avatars.OnBeforeAvatarRemoved.Where(static avatar => avatar.WorldPlayer.IsMyAvatar)
            .Subscribe(_ =>
            {
                StageView.HideControlUI();
                managers.Camera.DisableGesture();
            })
            .AddTo(Subscriptions);
        SetupEvents(isOwner);
        // The owner needs no joining. For the others the loop gets a token that Dispose cancels,
        // so it does not outlive the runner.
        if (!isOwner)
            managers.Match.RunAutoJoinLoopAsync(_disposed.Token).Forget();
    }

    public void OnWorldRelease() { }

    public void Dispose()
    {
        _disposed.Cancel();
        Subscriptions.Dispose();
    }

    protected abstract void SetupEvents(bool isOwner);

    protected virtual void SetupAvatar(SimpleWorldAvatarContext avatar)
    {
        var root = avatar.Root;
        var memberId = avatar.Member.MemberId;
        var isMine = avatar.WorldPlayer.IsMyAvatar;
        managers.SetupCamera(avatar, StageView.Owner);
        avatar.AvatarModerator.Controller.SetLookAtTransform(managers.Camera.CameraTransform);
        var commands = new WorldAvatarCommandManager(managers.Messages, JumpMessageId, memberId);
        // Made for other members' avatars too; isMine tells the controller which kind it has.
        // Input is passed on further down, for the user's own avatar alone.
        var controller = managers.Register(
            avatar,
            new WorldAvatarController(
                memberId,
                "c",
                isMine,
                avatar.WorldPlayer,
                avatar.AvatarModerator,
                managers.Camera,
                Context.WorldAnimatorController,
                null,
                null,
                commands
            )
        );
        if (!isMine)
            return;
        StageView.ShowControlUI();
        StageView.ShowGuideAsync(Guide, root.Lifetime).Forget();
        // Side by side, since whoever stood before another would hide them from their camera. Nobody knows yet where the others stand.
        var side = float.Lerp(-MaxSide, MaxSide, GoldenRatio * memberId % 1);
        // The side comes from the member id, so a device can place its avatar without asking the
        // others. Member 1 has the fraction 0.618, which gives side -0.95 + 1.9 * 0.618 = 0.22 and
        // x = 0.34 m; member 2 has 0.236, side -0.50 and x = -0.75 m. No x is beyond 1.5 * 0.95 =
        // 1.43 m.
        root.Position = SpawnRadius * new Vector3(side, 0, App.Random.Range(-0.3f, 0.3f));
        root.Each(Stage.Update)
            .Subscribe(_ =>
            {
                // Asks the camera in each frame, since the same stick direction means another way
                // in the world once the camera has turned. Without a direction the controller gets
                // no call.
                if (managers.Camera.ToWorldDirection(StageView.GetJoystickInput()) is { } input)
                    controller.SetInput(input);
            })
            .AddTo(root);
        // Checked at the press: with JumpsInTheAir a press counts even while CanJump is false,
        // otherwise it is dropped and not kept for later.
        StageView.OnButton1.Where(_ => JumpsInTheAir || controller.CanJump).Subscribe(_ => controller.Jump()).AddTo(root);
    }
}
