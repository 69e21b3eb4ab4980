/*
 * Lets a developer start the stage's timelines and the result board without fishing for them.
 * `OnStart` binds the cameras first, then collects the timelines once and assigns the keys. Both
 * timeline keys end in `PlayTimeLine`, which restarts the timeline, offers the skip, waits for the
 * end and hides everything again. The sample board takes its own path and hides after three
 * seconds.
 */
namespace Tesmira.Fishing;

/// <summary>The A key plays the completion of the picture book, S the board of a sample catch, and D the stage's cut scenes in turn.</summary>
public sealed class DebugVodoTimeline : Component
{
    [Inject]
    private readonly StageObjects _stage;

    [Inject]
    private readonly Camera _camera;

    private int _next;

    public static ResultItem CreateFishResultItem() =>
        new()
        {
            PlayerCoinNum = App.Random.Range(0, 300),
            NameLangKey = "fish_info_1",
            FishDetail = "A sample, caught without a rod.",
            IsNew = true,
            IsUpdateMyBestSize = true,
            IsUpdateMyBestWeight = true,
            IsUpdateBestGetCoinNum = true,
            SizeRank = 1,
            WeightRank = 1,
            FishSize = App.Random.Range(10, 10000),
            FishWeight = App.Random.Range(10, 10000),
            EarnScoreNum = App.Random.Range(1, 100),
            Rarity = App.Random.Range(1, 5),
        };

    /// <summary>After three seconds a touch skips to its closing part, if it has one.</summary>
    public async Task PlayTimeLine(TimelinePlayer timeline)
    {
        var skip = new CancellationTokenSource();
        CutSceneUtility.SetTouchCancel(skip, 3000);
        timeline.Owner.Restart();
        timeline.Play();
        // The jumps are awaited one after another with the same token source, so one touch serves
        // all three.
        foreach (var jump in (string[])["Jump/PictureBookFinish", "Jump/Exit", "Jump/Celebrate_End"])
            await CutSceneUtility.WaitUntilCancelled(timeline, jump, skip, isForceCancel: true);
        // Waits on the stage's lifetime, so it does not go on after the stage is gone.
        await App.Frame.Until(() => !timeline.IsPlaying, _stage.Lifetime);
        // Cancels even if nobody touched, which releases whatever still waits on the token.
        await skip.CancelAsync();
        // Runs after every timeline, also those that never switched this camera on.
        _stage.SecondaryCam.Owner.Active = false;
        timeline.Owner.Active = false;
    }

    protected override void OnStart()
    {
        CutSceneUtility.BindCameras(_stage, _camera);
        // Leaves out timelines of length 1 or less; at least one must remain, since the D key
        // takes a remainder by their count.
        var all = _stage.StageTimeLine.Owner.GetAllBelow<TimelinePlayer>(inactiveToo: true).Where(player => player.Timeline!.Length > 1).ToList();
        this.OnKey(Key.A, PlayPictureBook);
        this.OnKey(Key.S, ShowSample);
        this.OnKey(Key.D, () => PlayTimeLine(all[_next++ % all.Count]).Forget());
    }

    private void PlayPictureBook()
    {
        // The D key plays its timelines without switching this camera on.
        _stage.SecondaryCam.Owner.Active = true;
        PlayTimeLine(_stage.StageTimeLine.PictureBookCompleteTimeline).Forget();
    }

    private void ShowSample()
    {
        _stage.FishResult.SetUpFishResult(CreateFishResultItem(), 0, null, null);
        _stage.FishResult.Owner.ShowFor(3, _stage.Lifetime).Forget();
    }
}
