/*
 * Loads what the sample games share and builds their stage. The factory's CreateContextAsync
 * awaits SetupAsync, which loads the animator controller and the prefabs, puts the stage under the
 * given root and registers its camera. SampleStageView is the component on that stage, through
 * which the runners read stick and buttons and show controls, icons and guide. The stage is left
 * inactive until SampleGameRunner.Initialize switches it on. The properties set to null! must not
 * be used before SetupAsync has ended.
 */
namespace Tesmira.Worlds;

/// <summary>The scene of all three samples.</summary>
public sealed class SampleStageView : Component
{
    [Authored]
    private readonly Joystick _joystick;

    [Authored]
    private readonly Button _button1;

    [Authored]
    private readonly Button _button2;

    [Authored]
    private readonly Button _button3;

    [Authored]
    private readonly SceneObject _controlUI;

    [Authored]
    private readonly Material _sky;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    private Material? _skyBefore;

    [Authored]
    public Camera WorldCamera { get; private set; }

    public Observable<Unit> OnButton1 => _button1.Clicked;
    public Observable<Unit> OnButton2 => _button2.Clicked;
    public Observable<Unit> OnButton3 => _button3.Clicked;

    /// <summary>The keyboard moves the stick too.</summary>
    public Vector2 GetJoystickInput() => _joystick.Direction;

    public void ShowControlUI() => _controlUI.Active = true;

    public void HideControlUI() => _controlUI.Active = false;

    /// <summary>Says what one does here, once the buttons of which it speaks can be seen: it must not cover them.</summary>
    public async Task ShowGuideAsync(string label, CancellationToken cancellationToken)
    {
        // The runner calls this while the world may still be loading, and a message behind the
        // cover would go unread.
        await App.Frame.Until(() => !_loadingCover.IsShown, cancellationToken);
        _deviceUtil.ShowToast(Localizer.GetString(label), ToastStyle.pink);
    }

    /// <summary>Shows the second and the third button, with these icons.</summary>
    public void ShowExtraButtons(string icon2, string icon3)
    {
        // An icon is found by its name below its button. This switches icons on and none off, so
        // call it once for a stage.
        foreach (var (button, icon) in new[] { (_button2, icon2), (_button3, icon3) })
        {
            button.Owner.Active = true;
            button.Owner.Find(icon)!.Active = true;
        }
    }

    protected override void OnEnable()
    {
        // The sky belongs to the whole app, so the earlier one is kept and OnDisable puts it back.
        // It must be read before the next line, or the stage's own sky would be what is restored.
        _skyBefore = App.Graphics.Sky;
        App.Graphics.Sky = _sky;
    }

    protected override void OnDisable() => App.Graphics.Sky = _skyBefore;
}

/// <summary>What the samples load: the gaits and jumps from the worlds' common bundle, the rest from that of the first sample.</summary>
public sealed class SampleGameContext(
    MultiGameResourceManager resourceManager,
    WorldCameraManager cameraManager,
    WorldGameContextHolder contextHolder
) : IWorldGameContext
{
    private const string ServiceName = "tolvane_sample_1";

    public LiveGame LiveGame { get; } = new();
    public CollabHelper? CollabHelper { get; private set; }
    public SampleStageView GameStageView { get; private set; } = null!;
    public WorldAnimatorController WorldAnimatorController { get; private set; } = null!;
    public ObjectTemplate PlayerPrefab { get; private set; } = null!;
    public ObjectTemplate BlockPrefab { get; private set; } = null!;
    public ObjectTemplate TransparentBlockPrefab { get; private set; } = null!;

    public async Task SetupAsync(SceneObject root, CancellationToken cancel)
    {
        // The holder has this context from here on, while its properties fill one after the other
        // below.
        contextHolder.GameContext = this;
        WorldAnimatorController = await LoadAsync<WorldAnimatorController>(
            DunmereGameContext.DunmereCommonServiceName,
            DunmereGameContext.DefaultAnimatorControllerPath,
            cancel
        );
        // WhenAll gives the results in the order of the tasks, whichever ends first, so the
        // indices below follow the order of these names. Put a new name at the end, or move the
        // indices with it.
        var templates = await Task.WhenAll(
            new[] { "Player", "Block", "TransparentBlock", "GameStage" }.Select(name =>
                LoadAsync<ObjectTemplate>(ServiceName, $"Prefabs/{name}.prefab", cancel)
            )
        );
        // A cancel during the loads stops here, before a stage has been put into the scene.
        cancel.ThrowIfCancellationRequested();
        PlayerPrefab = templates[0];
        BlockPrefab = templates[1];
        TransparentBlockPrefab = templates[2];
        var stage = InstantiatePrefab(templates[3]);
        stage.SetParent(root, Keep.Local);
        GameStageView = stage.Require<SampleStageView>();
        // There is no avatar to steer yet; the runner shows the controls when it sets up the
        // user's own.
        GameStageView.HideControlUI();
        cameraManager.Register(GameStageView.WorldCamera, enableCameraCollision: false, cameraCollisionThreshold: 5, float.PositiveInfinity);
        stage.Active = false;
    }

    public SceneObject InstantiatePrefab(ObjectTemplate template) => resourceManager.InstantiatePrefab(template)!;

    /// <summary>
    /// May be given null, and is null until this is called, which is why the runner reaches the
    /// helper with a null check.
    /// </summary>
    public void SetCollabHelper(CollabHelper? collabHelper) => CollabHelper = collabHelper;

    public void SetGiftManager(GiftManager? giftManager) { }

    public void SetAvatarStageController(AvatarStageController? avatarStageController) { }

    public void Dispose() { }

    /// <summary>
    /// An asset that is not found fails here, with its service and path in the message, and not
    /// later as a null template in the middle of a game.
    /// </summary>
    private async Task<T> LoadAsync<T>(string serviceName, string path, CancellationToken cancel)
        where T : EngineObject =>
        await resourceManager.LoadAssetAsync<T>(serviceName, path, cancel) ?? throw new InvalidOperationException($"'{serviceName}' has no {path}.");
}

public sealed class SampleGameContextFactory(SampleGameContext context) : IWorldGameContextFactory<SampleGameContext>
{
    public async Task<SampleGameContext> CreateContextAsync(
        SceneObject root,
        LiveGamingMedia media,
        LiveGame game,
        CancellationToken cancellationToken
    )
    {
        // Fills the injected context and returns that same object, so a second call would load
        // everything into it again and add another stage.
        await context.SetupAsync(root, cancellationToken);
        return context;
    }
}
