/*
 * Loads a world and hands its parts to the managers that need them. The factory calls SetupAsync
 * on the injected context, which waits for the transition's arguments, puts itself into the holder
 * and then loads the config, the animator controller and the stage in that order. Config,
 * WorldAnimatorController and WorldStage are null until their step is done, although the context
 * can already be reached through the holder. The setters take parts that others supply, and
 * Dispose undoes the gift manager's world mode and resets the screenshot camera.
 */
namespace Tesmira.Worlds;

/// <summary>A world as it is loaded from its bundle. Its stage stays inactive until the runner begins.</summary>
public sealed class DunmereGameContext(
    MultiGameResourceManager resourceManager,
    WorldCameraManager cameraManager,
    WorldThemeManager themeManager,
    WorldGiftManager worldGiftManager,
    WorldPropManager propManager,
    ScreenshotService screenshotService,
    LoadingCover loadingCover,
    WorldGameContextHolder contextHolder,
    ArgumentsTransitionToWorld arguments,
    DunmereMatchConfig matchConfig
) : IWorldGameContext
{
    /// <summary>The bundle with what all worlds share.</summary>
    public const string DunmereCommonServiceName = "dunmere";

    public const string DefaultAnimatorControllerPath = "WorldAnimatorController/DefaultParameter.asset";

    public LiveGame LiveGame { get; private set; } = new();
    public WorldConfig Config { get; private set; } = null!;
    public WorldAnimatorController WorldAnimatorController { get; private set; } = null!;
    public WorldStage WorldStage { get; private set; } = null!;
    public DunmereMatchConfig MatchConfig => matchConfig;
    public CollabHelper? CollabHelper { get; private set; }
    public GiftManager? GiftManager { get; private set; }
    public AvatarStageController? AvatarStageController { get; private set; }

    public async Task SetupAsync(SceneObject root, LiveGame game, CancellationToken cancellationToken)
    {
        await App.Frame.Until(() => arguments.HasArguments, cancellationToken);
        // LoadAsync finds the bundle by this game's ServiceName, so it must be set first.
        LiveGame = game;
        contextHolder.GameContext = this;
        // The window over the world can be used meanwhile.
        using var waiting = loadingCover.Hold(takesTouches: false);
        // Awaited rather than returned, so that the cover is held until loading ends, fails or is
        // cancelled.
        await LoadAsync(root, cancellationToken);
    }

    public SceneObject InstantiatePrefab(ObjectTemplate template) => resourceManager.InstantiatePrefab(template)!;

    public void SetCollabHelper(CollabHelper? collabHelper) => CollabHelper = collabHelper;

    public void SetAvatarStageController(AvatarStageController? avatarStageController) => AvatarStageController = avatarStageController;

    /// <summary>
    /// A manager other than null needs Config, so call it after loading. Null is passed on to both
    /// world managers too.
    /// </summary>
    public void SetGiftManager(GiftManager? giftManager)
    {
        GiftManager = giftManager;
        if (giftManager != null)
            giftManager.SetEnabledWorldMode(Config.EnableGiftRoomMode);
        worldGiftManager.SetGiftManager(giftManager);
        propManager.SetGiftManager(giftManager);
    }

    public void Dispose()
    {
        if (GiftManager != null)
            GiftManager.SetDisabledWorldMode();
        screenshotService.ResetCamera();
    }

    private async Task LoadAsync(SceneObject root, CancellationToken cancel)
    {
        // The later steps read Config, so a bundle without it stops the loading here.
        Config =
            await resourceManager.LoadAssetAsync<WorldConfig>(LiveGame.ServiceName, "WorldConfig.asset", cancel)
            ?? throw new InvalidOperationException($"The world '{LiveGame.ServiceName}' has no WorldConfig.asset.");
        WorldAnimatorController = await GetAnimatorControllerAsync(cancel);
        themeManager.Register(Config.ThemeSet);
        worldGiftManager.Register(Config.GiftMasterSet);
        worldGiftManager.LoadGifts(cancel);
        propManager.Register(Config.PropMasterSet, cancel);
        // The last point to cancel: no await or check of the token follows, so a load cancelled up
        // to here leaves no stage behind.
        cancel.ThrowIfCancellationRequested();

        var stage = InstantiatePrefab(Config.StagePrefab);
        stage.SetParent(root, Keep.World);
        WorldStage = stage.Require<WorldStage>();
        cameraManager.Register(WorldStage.WorldCamera, Config.EnableCameraCollision, Config.CameraCollisionThreashold, Config.MaxTpsRadius);
        screenshotService.AddCamera(WorldStage.WorldCamera);
        matchConfig.AllowVisitor.Value = Config.AllowVisitor;
        matchConfig.MaxVisitorCount.Value = Config.MaxVisitorCount;
        // No await lies between creating the stage and this line, so the load can't be suspended
        // while the stage is active.
        stage.Active = false;
    }

    /// <summary>
    /// Falls back from the world's own controller to the one in the common bundle, and then to a
    /// plain one with the default scale setting, so the result is never null. Config must be loaded
    /// before.
    /// </summary>
    private async Task<WorldAnimatorController> GetAnimatorControllerAsync(CancellationToken cancel)
    {
        if (Config.AnimatorController != null)
            return Config.AnimatorController;
        if (
            await resourceManager.LoadAssetAsync<WorldAnimatorController>(DunmereCommonServiceName, DefaultAnimatorControllerPath, cancel) is
            { } common
        )
            return common;
        var plain = new WorldAnimatorController();
        plain.SetWorldAnimationScaleSetting([WorldAnimationScaleSetting.GetDefaultSetting(await resourceManager.LoadAnimationAsync(1, cancel))]);
        return plain;
    }
}

/// <summary>
/// Sets up and returns the one injected context, so a second call would load into the same object
/// and replace its properties.
/// </summary>
public sealed class DunmereGameContextFactory(DunmereGameContext context) : IWorldGameContextFactory<DunmereGameContext>
{
    public async Task<DunmereGameContext> CreateContextAsync(
        SceneObject root,
        LiveGamingMedia media,
        LiveGame game,
        CancellationToken cancellationToken
    )
    {
        await context.SetupAsync(root, game, cancellationToken);
        return context;
    }
}
