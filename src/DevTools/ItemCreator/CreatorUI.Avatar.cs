/*
 * Dresses the user's avatar in the edited item and turns it so that the item can be seen from each
 * side. WearAsync first lets the closet put on the saved item and waits for loading, then
 * ShowEdits lays the unsaved parameters over it. NextPose steps through the quarter turns, and a
 * subscription repeats the current turn whenever the avatar finishes loading.
 */
namespace Tesmira.DevTools;

// The avatar that wears the item while it is edited.
public sealed partial class CreatorUI
{
    /// <summary>
    /// Assigning a new subscription disposes the one before, so at most one pose is kept up; null
    /// just ends it.
    /// </summary>
    private readonly SerialDisposable _keepingPose = new();

    [Inject]
    private readonly ClosetStatus _closetStatus;

    private PoseInCreator _pose;

    /// <summary>The page that the closet shows under the tool.</summary>
    private PartsSetCategory? _closetPage;

    /// <summary>Quarter turns.</summary>
    private enum PoseInCreator
    {
        None,
        PoseLeft,
        PoseBackSide,
        PoseRight,
        PoseFront,
    }

    /// <summary>Shows unsaved parameters on the avatar directly, without the closet.</summary>
    private static void ShowEdits(PartsSet item, int colorIndex)
    {
        if (item.CategoryEnum is PartsSetCategory.Background or PartsSetCategory.Floor)
            App.Scene.Get<AvatarBackground>()
                ?.UpdateCreatorTilingXY(item.Id, ValueOf(AvatarCreatorVariantParam.TypeTilingX), ValueOf(AvatarCreatorVariantParam.TypeTilingY));
        else if (App.Scene.Get<LocalAvatarSource>()?.GetLatestSelectedParts() is { Parts: { } parts } worn)
            AvatarModerator.FindMyAvatar()?.ReloadAvatarDirect(new UserAvatarOrParts(worn with { Parts = [.. parts.Select(Edited)] }));

        // A tiling parameter that the item lacks counts as 0.
        int ValueOf(string type) => item.GetParam(type)?.GetValue(colorIndex) ?? 0;
        // Only parts of the edited item change; the other worn parts pass through as they are. The
        // parameters come from a clone of the item, which goes on being edited.
        Part Edited(Part part) =>
            part.PartsSetId == item.Id ? part with { VariantParams = item.Clone().VariantParams, Texture = PartsSet.IdOf(colorIndex - 1) } : part;
    }

    private void SetAvatar(PartsSet item, int colorIndex)
    {
        // Remembers only the page from before the first call; later calls would otherwise store a
        // category that this method set itself.
        _closetPage ??= _closetStatus.DisplayedCategory.Value;
        _closetStatus.DisplayedCategory.Value = item.CategoryEnum;
        // Variations count from 1 here but from 0 in IdOf, so the first one is IdOf(0).
        _closetService.SelectPartsSetListWithColor([new SimplePartsSetIdAndColor(item.Id, PartsSet.IdOf(colorIndex - 1))]);
    }

    /// <summary>The closet dresses the avatar in the saved item, at the end of the frame; the edits come after that.</summary>
    private async Task WearAsync(PartsSet item, int colorIndex, CancellationToken page)
    {
        SetAvatar(item, colorIndex);
        await App.Frame.Next(page);
        if (AvatarModerator.FindMyAvatar() is { } avatar)
            await avatar.WaitLoadAsync(page);
        ShowEdits(item, colorIndex);
    }

    /// <summary>
    /// PoseFront is the last value, so the step after it returns to None instead of leaving the
    /// enum.
    /// </summary>
    private void NextPose() => SetPose(_pose == PoseInCreator.PoseFront ? PoseInCreator.None : _pose + 1);

    private void SetPose(PoseInCreator pose)
    {
        // Without an avatar, the stored pose stays unchanged too, so the same step can be tried
        // again.
        if (pose == _pose || AvatarModerator.FindMyAvatar() is not { } avatar)
            return;
        _pose = pose;
        _keepingPose.Disposable =
            pose == PoseInCreator.None ? null : avatar.IsLoading.Where(static isLoading => !isLoading).Subscribe(_ => Turn(avatar));
        if (pose != PoseInCreator.None)
            return;
        avatar.RestoreAnimatorController();
        // RestoreAnimatorController brings back animation and tracking but doesn't touch the
        // rotation, so that is reset here.
        avatar.Controller.RootRotY = 0;
    }

    private void Turn(AvatarModerator avatar)
    {
        if (avatar is not { Controller: { Animation: { } animation } controller })
            return;
        App.Scene.Get<AvatarTracker>()?.StopFaceTracking();
        controller.SetTrackingMode(ApplyTrackingMode.HeadNeckOnly, immediate: true);
        animation.EndPlayingGestureEmoteAnimations();
        animation.EndBaseAnimation();
        controller.Reset();
        controller.ResetBlendShape();
        // The enum's position gives the angle: PoseLeft is 1 and turns 90 degrees, PoseRight is 3
        // and turns 270. PoseFront gives 360, which faces the same way as 0 but with the animation
        // ended.
        controller.RootRotY = (int)_pose * 90;
    }
}
