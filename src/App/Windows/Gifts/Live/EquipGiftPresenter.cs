namespace Tesmira.Features;

/// <summary>Lets the owner of a live with guests choose who wears each gift, one after the other.</summary>
public sealed class EquipGiftPresenter(GiftManagerService giftManagerService, LiveService liveService)
{
    public void Initialize(EquipGiftView view, CancellationToken cancellationToken)
    {
        var manager = giftManagerService.GiftManager;
        if (manager == null)
            return;
        var waitingGifts = manager.EquipGiftList;
        Disposable
            .Combine(
                waitingGifts
                    .Changes.AsUnitObservable()
                    .Merge(liveService.CollabAvailable.AsUnitObservable())
                    .Subscribe(_ => view.UpdateUi(liveService.CollabAvailable.Value ? waitingGifts : [])),
                view.OnMenuOpened.Merge(liveService.CollabUsersChanged.AsUnitObservable()).Subscribe(_ => SetUserToView(view, manager)),
                view.OnEquipItemTargetSelected.Where(_ => waitingGifts.Count > 0).Subscribe(pumloId => manager.ChooseWearer(waitingGifts[0], pumloId))
            )
            .RegisterTo(cancellationToken);
    }

    /// <summary>Shows the owner, then the guests who have an avatar on stage. In a crowd, only some do.</summary>
    private void SetUserToView(EquipGiftView view, GiftManager manager)
    {
        if (liveService.OnAirMedia?.OwnerStreamer is not { } owner)
            return;
        manager.UpdateTargetAvatarList();
        var guests = liveService.CollabUsers.Where(guest => manager.TargetAvatarList.ContainsKey(guest.PumloId));
        view.UpdateUserIcon([(owner.PumloId, owner.IconUrl), .. guests.Select(guest => (guest.PumloId, guest.IconUrl))]);
    }
}
