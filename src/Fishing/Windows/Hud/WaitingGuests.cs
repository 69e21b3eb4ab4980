namespace Tesmira.Fishing;

/// <summary>
/// Who comes during a trip waits in the harbour, and their face shows at the right edge. A tap on it offers the owner to fetch them, who is told so.
/// </summary>
public sealed class WaitingGuests(
    StageObjects stage,
    PlayerManager playerManager,
    PlayerAvatars playerAvatars,
    ReturnQuestion returnQuestion,
    IDeviceUtil deviceUtil
)
{
    private const float MaxIconSeconds = 10;

    private readonly HashSet<string> _announced = [];

    /// <summary>Makes the faces buttons for the owner. The result emits the taps on any of them.</summary>
    public Observable<Unit> TakeTaps() => Observable.Merge(stage.AvatarIconUis.Select(icon => icon.AsButton(playerManager.IsOwner)));

    public void Fetch() => returnQuestion.Ask();

    /// <summary>Shows who has come, and hides who has gone.</summary>
    /// <param name="canFetch">Whether a tap on a face is taken now. Until then the owner isn't told of it.</param>
    public void Update(bool canFetch, Func<bool> isHidden, CancellationToken trip)
    {
        var icons = stage.AvatarIconUis;
        var waiting = playerManager.GetMarinaPlayersPumloIds();
        _announced.IntersectWith(waiting);
        if (canFetch && playerManager.IsOwner && playerManager.IsSelfPlayerExistFishing)
            Announce(waiting);
        foreach (var id in waiting)
            if (playerManager.GetPlayerSlotNum(id) is > 0 and var slot && icons.ElementAtOrDefault(slot) is { Owner.Active: false } icon)
                ShowAsync(icon, id, isHidden, trip).Forget();
        foreach (var (slot, icon) in icons.Index())
            if (icon.TargetPumloId != "" && playerManager.GetPlayerSlotNum(icon.TargetPumloId) != slot)
            {
                icon.TargetPumloId = "";
                icon.Hide(updateStatus: true);
            }
    }

    private void Announce(List<string> waiting)
    {
        foreach (var id in waiting)
            if (IsShown(id) && _announced.Add(id))
                deviceUtil.ShowToast(GameLocalizer.GetFormattedString("play_message_fetch", playerManager.GetNickName(id)), ToastStyle.pink);

        bool IsShown(string id) => stage.AvatarIconUis.Any(icon => icon.Owner.Active && icon.TargetPumloId == id);
    }

    private async Task ShowAsync(AvatarIconUI icon, string pumloId, Func<bool> isHidden, CancellationToken trip)
    {
        icon.TargetPumloId = pumloId;
        if (!await App.Frame.Until(() => Head() is not null, MaxIconSeconds, trip) || isHidden())
            return;
        if (playerManager.IsOwner)
            icon.Word.UpdateLabel("play_label_fetch");
        await playerAvatars.ShowMarinaAvatar(pumloId);
        await icon.SetCameraEnableWithPosition(Head()!, playerAvatars.GetAvatarControllerTransformByPumloId(pumloId)!.Angles);

        SceneObject? Head() => playerAvatars.GetAvatarTransform(pumloId) is { } avatar ? PlayerAvatars.GetHeadTransform(avatar) : null;
    }
}
