namespace Tesmira.Fishing;

/// <summary>Tells guests why the page that they read is about to close: the owner goes on to something else, and they all go along.</summary>
public sealed class MovedOnNotice(SynchronizedViewManager viewManager, PlayerManager playerManager, IDeviceUtil deviceUtil)
{
    private static readonly string[] Pages = [PictureBookPresenter.ViewName, nameof(SettingView), nameof(ModalsManagePresenter)];

    /// <summary>Call it before the views are closed.</summary>
    public void TellReader()
    {
        if (playerManager is { IsPlayer: true, IsOwner: false } && viewManager.GetAllViewNames().Intersect(Pages).Any())
            deviceUtil.ShowToast(GameLocalizer.GetFormattedString("play_message_moved_on", playerManager.HostNickName), ToastStyle.pink);
    }
}
