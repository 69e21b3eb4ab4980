namespace Tesmira.Features;

/// <summary>
/// Lets the owner of a live with guests choose who wears each gift, one after the other. Whoever has paid for it wants to see it: alone, the owner
/// wears it at once, and otherwise after a while without a choice.
/// </summary>
public sealed class EquipGiftPresenter(GiftManagerService giftManagerService, LiveService liveService)
{
    private static readonly TimeSpan TimeToBegin = TimeSpan.FromSeconds(20);

    /// <summary>Once the faces are shown. An owner who has forgotten them would keep back all gifts that come.</summary>
    private static readonly TimeSpan TimeToChoose = TimeSpan.FromSeconds(60);

    private bool HasGuests => liveService.CollabAvailable.Value && liveService.CollabUsers.Count > 0;

    public void Initialize(EquipGiftView view, CancellationToken cancellationToken)
    {
        var manager = giftManagerService.GiftManager;
        if (manager == null)
            return;
        var waitingGifts = manager.EquipGiftList;
        var hasGuests = liveService
            .CollabAvailable.AsUnitObservable()
            .Merge(liveService.CollabUsersChanged.AsUnitObservable())
            .Select(_ => HasGuests)
            .DistinctUntilChanged();
        var nextGift = waitingGifts
            .Changes.AsUnitObservable()
            .Prepend(Unit.Default)
            .Select(_ => waitingGifts.FirstOrDefault())
            .DistinctUntilChanged();
        Disposable
            .Combine(
                waitingGifts
                    .Changes.AsUnitObservable()
                    .Merge(hasGuests.AsUnitObservable())
                    .Subscribe(_ => view.UpdateUi(HasGuests ? waitingGifts : [])),
                nextGift
                    .CombineLatest(
                        hasGuests,
                        view.IsChoosing,
                        static (gift, canChoose, isChoosing) => (Gift: gift, Time: TimeFor(canChoose, isChoosing))
                    )
                    .Do(next => view.ShowTimeLeft(next.Time))
                    .Select(static next => next.Gift is { } gift ? Observable.Timer(next.Time).Select(_ => gift) : Observable.Never<GiftStatus>())
                    .Switch()
                    .Subscribe(gift =>
                    {
                        // A late tap would give away the next gift.
                        view.Withdraw();
                        manager.ChooseWearer(gift, manager.GetHostPumloId() ?? "");
                    }),
                view.OnMenuOpened.Merge(liveService.CollabUsersChanged.AsUnitObservable()).Subscribe(_ => SetUserToView(view, manager)),
                view.OnEquipItemTargetSelected.Where(_ => waitingGifts.Count > 0).Subscribe(pumloId => manager.ChooseWearer(waitingGifts[0], pumloId))
            )
            .RegisterTo(cancellationToken);
    }

    private static TimeSpan TimeFor(bool canChoose, bool isChoosing) =>
        !canChoose ? TimeSpan.Zero
        : isChoosing ? TimeToChoose
        : TimeToBegin;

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
