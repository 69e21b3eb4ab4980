/*
 * Lists stored poses as buttons in a searchable grid and puts a clicked one on the user's avatar.
 * Build starts the loading without waiting for it, and each loaded pose gets a button that calls
 * LoadToTarget. That method switches off the animator and the tracking before it writes the pose.
 * Tracking of head and neck can then be switched on over the pose, and the reset button brings
 * animation and full tracking back.
 */
namespace Tesmira.DevTools;

/// <summary>Puts a stored pose on the user's avatar, where it stays until Reset.</summary>
public sealed class PoserDebugUI : DebugPanel
{
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private readonly List<Button> _poseButtons = [];

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    private static AvatarTracker? Tracker => App.Scene.Get<AvatarTracker>();

    /// <summary>
    /// "Po00" must go before "Po0", or a zero would stay: "Po0012_M001_03" becomes "12_M001_03" and
    /// then "12M 03".
    /// </summary>
    public static string ShortenPoseName(string name) =>
        name.Replace("OriginalTshirtEvent", "OriTEv").Replace("Po00", "").Replace("Po0", "").Replace("_M001_", "M ").Replace("_F001_", "F ");

    protected override void Build()
    {
        Title.Text = Text("show_pose_list_debug_window");
        var row = Content.AddRow();
        row.AddField("SearchInputField", Text("search")).Changed.Subscribe(Filter).AddTo(this);
        row.AddButton("HeadNeckButton", Text("pose_head_neck"), SetTrackingModeHeadNeckOnly);
        row.AddButton("ResetButton", Text("reset"), () => GetAvatarModerator()?.RestoreAnimatorController());
        FillAsync(Content.AddGrid(columns: 3, cellHeight: 40)).Forget();
    }

    protected override void OnDestroy() => _unLoader.Dispose();

    /// <summary>The buttons come in the order of the list, each as soon as its pose has loaded.</summary>
    private async Task FillAsync(SceneObject grid)
    {
        var names = (await MyResources.LoadPoseParamMasterAsync(_unLoader, Lifetime))?.PoseList ?? [];
        // ToArray starts all loads at once; the loop below then awaits them in list order, so a
        // slow pose holds back the buttons after it but not their loading.
        var poses = names.Select(name => MyResources.LoadPoseAsync(name, _unLoader, Lifetime)).ToArray();
        foreach (var (name, loading) in names.Zip(poses))
            if (await loading is { } pose)
                _poseButtons.Add(grid.AddButton(name, ShortenPoseName(name), () => LoadToTarget(pose, OriginalUtil.Estimate(name))));
    }

    /// <summary>
    /// Compares with the shortened label, so "OriTEv" finds a pose and "OriginalTshirtEvent"
    /// doesn't.
    /// </summary>
    private void Filter(string text) =>
        _poseButtons.ForEach(button => button.Owner.Active = button.Label.Text.Contains(text, StringComparison.OrdinalIgnoreCase));

    /// <summary>In a world or a room the user's avatar is not the one on the stage.</summary>
    private AvatarModerator? GetAvatarModerator() =>
        AvatarModerator.FindMyAvatar() is { Controller.PumloId: not "" and var id } own ? _avatarManagerService.FindAvatar(id) ?? own : null;

    private void LoadToTarget(DevPoseParameter pose, Original madeFor)
    {
        if (GetAvatarModerator() is not { CharacterView: { } character, Controller: var controller })
            return;
        Tracker!.StopFaceTracking();
        character.Animator.Enabled = false;
        controller.SetTrackingMode(ApplyTrackingMode.None, immediate: true);
        controller.ResetBlendShape();
        // The pose's name tells which body it was made for; on an avatar with another one, its
        // positions are left out.
        pose.LoadToAvatar(character.GetSkeleton(), controller, excludePosition: madeFor != controller.Original);
    }

    private void SetTrackingModeHeadNeckOnly()
    {
        if (GetAvatarModerator() is not { } avatar)
            return;
        // The animator is left as it is, so a pose that was loaded before stays on the rest of the
        // body.
        avatar.Controller.SetTrackingMode(ApplyTrackingMode.HeadNeckOnly, immediate: true);
        Tracker!.StartFaceTracking();
    }
}
