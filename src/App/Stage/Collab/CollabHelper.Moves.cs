/*
 * Carries out the moves that UpdateAsync and ClearAsync start from the command queue. In an
 * update, the guests who go leave first; then the owner's slide and all entries run together,
 * which works because each one touches a different avatar. The flag _isHostSlided carries over
 * from one update to the next whether the owner has stepped aside. While a game has set
 * _customPositions, its places and heights replace the usual ones.
 */
namespace Tesmira.Features;

// How one avatar comes, goes and makes room. Each move holds that avatar's lock.
public sealed partial class CollabHelper
{
    private const int CollabInBaseAnimationId = 1;
    private const int CollabOutBaseAnimationId = 2;
    private const int SlideLeftBaseAnimationId = 3;
    private const int SlideRightBaseAnimationId = 4;
    private const float SecondsToCustomPlace = 0.5f;
    /// <summary>
    /// The owner's usual place aside has X 0.21, so the way back is played from there; at X 0 it is
    /// not.
    /// </summary>
    private const float MinStepAside = 0.01f;

    /// <summary>The stage waits no longer than this for a guest's look. A later one appears when it has loaded.</summary>
    private const float LookTimeoutSeconds = 5;

    /// <summary>
    /// Completes at once without an animation or a player, so callers pass null to skip the
    /// movement.
    /// </summary>
    private static Task PlayAsync(AvatarController avatar, int id, AnimationParameter? animation, CancellationToken cancel) =>
        animation != null && avatar.Animation is { } player ? player.StartBaseAnimationAsync(id, animation, cancel) : Task.CompletedTask;

    /// <summary>
    /// Called in each update in which the owner has to stand aside, but only the first call moves
    /// anything, until SlideBackAsync resets the flag.
    /// </summary>
    private async Task SlideAsideAsync(AvatarLayout layout, bool immediate, CancellationToken cancel)
    {
        if (_isHostSlided)
            return;
        _isHostSlided = true;
        var host = layout.Get(0).Moderator;
        var slide = _forceSkipEntryExitAnimation ? null : await LoadSlideAsync(host, immediate, cancel);
        using var locked = await host.LockAsync(cancel);
        // A game that places everybody also places the camera.
        if (!newCollabAngleForView && _customPositions is null)
            ResetCameraToCollabDefault();
        if (!host.Controller.Initialized.CurrentValue)
            return;
        // The usual slide would end in the usual place, so under a game the owner glides to the
        // game's place instead.
        if (!immediate && slide != null && _customPositions is { } positions && _customAngles is { } angles)
        {
            layout.UpdateTransformsWithTween(0, positions, angles, SecondsToCustomPlace, ignorePosY: false, isUseRootRotAvatarParts: false);
            // The tween isn't awaited itself; this delay holds the lock until it has ended.
            await App.Frame.Delay(SecondsToCustomPlace, cancel);
        }
        else if (!immediate)
            await PlayAsync(host.Controller, SlideLeftBaseAnimationId, slide, cancel);
        host.Controller.SetCollabModeEnabled(true);
    }

    /// <param name="immediate">Hides the avatar until it stands where the slide would end.</param>
    private static async Task<AnimationParameter?> LoadSlideAsync(AvatarModerator host, bool immediate, CancellationToken cancel)
    {
        if (!immediate)
            return await MyResources.LoadBaseAnimationAsync(SlideLeftBaseAnimationId, cancel);
        host.SetVisibility(false);
        try
        {
            var slide = await MyResources.LoadBaseAnimationAsync(SlideLeftBaseAnimationId, cancel);
            if (slide != null)
                host.Loader.Owner.LocalPosition = slide.RootTweenController.EndPos;
            return slide;
        }
        finally
        {
            if (host != null)
                host.SetVisibility(true);
        }
    }

    private async Task SlideBackAsync(AvatarModerator host, CancellationToken cancel)
    {
        if (!_isHostSlided)
            return;
        // Reset before the first wait, so the next SlideAsideAsync moves the owner again.
        _isHostSlided = false;
        using var locked = await host.LockAsync(cancel);
        if (host.Controller.Animation is not { } animation)
            return;
        // The slide begins at the side. After a game without guests the owner is back in the middle already.
        if (host.Owner.LocalPosition.X > MinStepAside)
            await animation.StartBaseAnimationAsync(SlideRightBaseAnimationId, cancel);
        host.Controller.SetCollabModeEnabled(false);
    }

    /// <summary>
    /// Expects a guest's index, 1 to 3, and a slot with an id, as GuestsOf selects them.
    /// </summary>
    private async Task EnterAsync(LoaderAndController slot, int index, bool immediate, CancellationToken cancel)
    {
        var guest = slot.Moderator;
        var isBackLine = index >= FirstOfBackLine;
        using var locked = await guest.LockAsync(cancel);
        guest.ResetPositionAndRotation();
        guest.Loader.AvatarParts.LocalPosition = Vector3.Zero; // the exit animation of the guest before has moved it away
        // A game's lists may be shorter than the number of places; then the guest stays where the
        // reset has put it.
        if (index < Positions.Count && index < Angles.Count)
            guest.Owner.LocalPosition = Positions[index];
        var entry = await LoadHiddenAsync(guest, slot.PumloId!, cancel);
        cancel.ThrowIfCancellationRequested();
        var isOwn = slot.PumloId == _mePumloId;
        // A user who is a guest in somebody else's live moves their own avatar; the others follow
        // their remote source.
        var source = isOwn ? localSource : guest.Owner.Require<RemoteAvatarSource>().AvatarSource;
        source.ResetParameter();
        // The guest at index 2, for example, starts 0.28 seconds late.
        guest.EmoteDelay = isOwn ? 0 : index * EmoteDelay;
        guest.SetSource(source);
        if (_customPositions is null)
            guest.Controller.IsBackLine = isBackLine;
        // Follows the loading because the stool's height depends on the look. For a look that
        // comes later, the handler in SetupEvents does this again.
        ApplyHeight(slot, index);
        if (!immediate)
            await PlayAsync(guest.Controller, CollabInBaseAnimationId, entry, cancel);
        guest.Controller.SetCollabModeEnabled(true);
    }

    /// <summary>Loads the guest's look while it is hidden. Returns the animation with which the guest enters.</summary>
    private static async Task<AnimationParameter?> LoadHiddenAsync(AvatarModerator guest, string pumloId, CancellationToken cancel)
    {
        guest.SetVisibility(false);
        try
        {
            var look = guest.ReloadAvatarDirectAsync(pumloId, cancel);
            // A look that finished in time is awaited once more so that its failure reaches the
            // caller; a slower one goes on loading by itself.
            if (await look.Within(LookTimeoutSeconds, cancel))
                await look;
            else
                look.Forget();
            return await MyResources.LoadBaseAnimationAsync(CollabInBaseAnimationId, cancel);
        }
        finally
        {
            // Runs after a failure or cancellation too, or the avatar would stay hidden.
            if (guest != null)
                guest.SetVisibility(true);
        }
    }

    private void ApplyHeight(LoaderAndController slot, int index) =>
        slot.Moderator.Loader.Owner.LocalPosition = slot.Moderator.Loader.Owner.LocalPosition with { Y = HeightOf(slot, index) };

    /// <summary>In the usual places the back line stands on stools, which are higher right behind somebody tall.</summary>
    private float HeightOf(LoaderAndController slot, int index)
    {
        var height = Positions.ElementAtOrDefault(index).Y;
        // A game's heights count as they are, without stools.
        if (_customPositions is not null || index < FirstOfBackLine || slot.Controller == null)
            return height;
        height += slot.Controller.GetStoolHeight();
        if (IsBackLineBeside)
            return height;
        // Index 2 stands behind 0, and 3 behind 1.
        var inFront = GetAvatarLayout().Get(index - FirstOfBackLine).Controller;
        // With a place at 0.4, an own stool of 0.1 and 0.05 for the one in front, this gives 0.4 +
        // 0.1 + 0.13 = 0.63, or 0.73 behind a gift. If the one in front needs 0.18 or more,
        // nothing is added for them.
        return height + MathF.Max(0, SeenOverStool - inFront.GetStoolHeight()) + (IsBehindGift(index) ? SeenOverGift : 0);
    }

    /// <summary>Whether somebody stands there, behind a head on which a gift was put.</summary>
    private bool IsBehindGift(int index) =>
        _layout is { } layout
        && !string.IsNullOrEmpty(layout.Get(index).PumloId)
        && layout.Get(index - FirstOfBackLine).Moderator.CharacterView?.Headwear is not null;

    private async Task LeaveAsync(AvatarModerator guest, CancellationToken cancel)
    {
        // A look that outlasted the timeout may still be loading, and must not appear once its
        // guest is gone.
        guest.CancelLoading();
        using var locked = await guest.LockAsync(cancel);
        var exit = _forceSkipEntryExitAnimation ? null : await MyResources.LoadBaseAnimationAsync(CollabOutBaseAnimationId, cancel);
        guest.SetSource(null);
        guest.ChangeOwner("");
        guest.ResetRotation();
        if (exit != null)
            guest.Controller.Animation?.Clear();
        await PlayAsync(guest.Controller, CollabOutBaseAnimationId, exit, cancel);
        // Comes last, so the avatar is still there for its exit animation. UpdateAsync waits for
        // this before the next guest enters the place.
        guest.Release();
    }
}
