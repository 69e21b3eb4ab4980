namespace Tesmira.Worlds;

/// <summary>The user's action that completes a page of the tutorial.</summary>
public enum TutorialType
{
    Decoration,
    OpenFurnitureList,
    TapAndMove,
    ChangeCamera,
}

/// <summary>Teaches the owner to decorate. Each popup is shown once on a device, and goes on when the owner does what it says.</summary>
public sealed class RoomTutorialPresenter(MultiGameResourceManager resources, Preference preference, RoomService roomService, LiveClosetStatus closet)
{
    /// <summary>Followed by a popup's number, this is the name of its template, and the preference key for having shown it.</summary>
    public const string TutorialPrefabPrefix = "Additional/Prefab/Tutorial/RoomTutorialPopup_";

    private readonly HashSet<int> _requestedTutorials = [];
    private SceneObject? _parent;
    private RoomTutorialPopupView? _current;

    /// <summary>On air the user attends to their viewers, unless they have begun to decorate by themselves.</summary>
    private bool IsBusyOnAir => roomService.IsRunningInLive.CurrentValue && !roomService.IsBuildMode.Value;

    /// <summary>Only called in the owner's own room. The popups hide while the guide is open, a piece is moved or the user is busy.</summary>
    public void Initialize(SceneObject parent, SceneObject guide)
    {
        _parent = parent;
        App.Frame.Watch(() => guide.Active || roomService.ShouldHideUiTemporarily.Value || closet.HasOpenPanel || IsBusyOnAir)
            .Subscribe(isBusy => parent.Active = !isBusy)
            .AddTo(parent);
    }

    /// <summary>Waits until the current popup has closed, and until the room is shown with its interface.</summary>
    public async Task ShowTutorialAsync(int tutorialNumber, CancellationToken cancel)
    {
        var key = TutorialPrefabPrefix + tutorialNumber;
        if (_parent == null || preference.GetBool(key) || !_requestedTutorials.Add(tutorialNumber))
            return;
        var template = await resources.LoadAssetAsync<ObjectTemplate>(RoomService.ServiceName, key + ".prefab", cancel);
        if (template == null)
            return;
        await App.Frame.Until(() => _current == null && roomService is { IsRoomInitialized.Value: true, IsTakingPhoto.Value: false }, cancel);
        _current = resources.InstantiatePrefab(template, _parent)!.Require<RoomTutorialPopupView>();
        // A popup that the user never saw comes again at the next visit.
        await App.Frame.Until(() => _parent.Active, cancel);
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
