namespace Tesmira.Worlds;

/// <summary>What a page of the tutorial waits for.</summary>
public enum TutorialType
{
    Decoration,
    OpenFurnitureList,
    TapAndMove,
    ChangeCamera,
}

/// <summary>Teaches the owner to decorate. Each popup is shown once on a device, and goes on when the owner does what it says.</summary>
public sealed class RoomTutorialPresenter(
    MultiGameResourceManager resources,
    Preference preference,
    RoomService roomService,
    LiveClosetStatus liveClosetStatus,
    ShortsCameraService shortsCameraService
)
{
    /// <summary>With a popup's number behind it, the name of its template and of the note that it has been shown.</summary>
    public const string TutorialPrefabPrefix = "Additional/Prefab/Tutorial/RoomTutorialPopup_";

    private readonly HashSet<int> _asked = [];
    private SceneObject? _parent;
    private RoomTutorialPopupView? _current;

    /// <summary>Only the owner's room does this; elsewhere nothing is shown. On air the popups make way for the closet, the draws and the camera.</summary>
    public void Initialize(SceneObject parent)
    {
        _parent = parent;
        liveClosetStatus
            .IsOpen.CombineLatest(
                liveClosetStatus.IsGachaOpen,
                shortsCameraService.EnableShortsCamera,
                static (isInCloset, isDrawing, isFilming) => isInCloset || isDrawing || isFilming
            )
            .Subscribe(isBusy => parent.Active = !isBusy)
            .AddTo(parent);
    }

    /// <summary>After the popup that is on show, and once the room can be seen with its interface.</summary>
    public async Task ShowTutorialAsync(int tutorialNumber, CancellationToken cancel)
    {
        var key = TutorialPrefabPrefix + tutorialNumber;
        if (_parent == null || preference.GetBool(key) || !_asked.Add(tutorialNumber))
            return;
        var template = await resources.LoadAssetAsync<ObjectTemplate>(RoomService.ServiceName, key + ".prefab", cancel);
        if (template == null)
            return;
        await App.Frame.Until(() => _current == null && roomService is { IsRoomInitialized.Value: true, IsTakingPhoto.Value: false }, cancel);
        _current = resources.InstantiatePrefab(template, _parent)!.Require<RoomTutorialPopupView>();
        preference.SetBool(key, true);
        preference.SyncSave();
    }

    public void StepTutorialIfNeed(TutorialType type)
    {
        if (_current != null)
            _current.ShowNextIfNeed(type);
    }

    public void ForceCancelIfNeed()
    {
        if (_current != null)
            _current.ForceCancelIfNeed();
    }
}
