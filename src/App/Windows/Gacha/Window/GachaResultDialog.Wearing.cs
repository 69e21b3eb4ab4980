namespace Tesmira.Features;

// The prize of the shown page, on the avatar.
public sealed partial class GachaResultDialog
{
    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly WornPrizes _wornPrizes;

    [Inject]
    private readonly LiveClosetService _liveClosetService;

    [Inject]
    private readonly LiveService _liveService;

    /// <summary>Outside the closet, prizes come off with the dialog. On air, what the owner picks in the end stays on.</summary>
    private IDisposable? _tryingOn;

    /// <summary>What kind of prize the page shows, for the camera of the reveal. None for the grid of all.</summary>
    public PartsSetCategory ShownCategory { get; private set; }

    public bool ShowsAll => Result.DisplayIndex >= Result.Items.Count;

    private bool IsInCloset => _closetService.IsModeGacha && !_liveService.IsOnAir;

    /// <summary>The dialog appears at the moment at which the capsule opens.</summary>
    protected override void OnEnable()
    {
        if (ShowsAll)
            WearAll();
        else
            WearShown();
    }

    /// <summary>What was only tried on would hide the prizes. Those of an earlier draw stay on until the user has said whether they do.</summary>
    private void EndTryOn()
    {
        if (IsInCloset && _wornPrizes.Ids.Count == 0)
            _closetService.RestoreCurrentAvatar();
    }

    private void WearShown() => Wear(Pick ?? _exchanger.GetSelectedItem(Result.DisplayIndex));

    /// <summary>Also the prizes that were skipped. Of those that can't be worn together, the rarest stays on.</summary>
    private void WearAll()
    {
        WearPicked();
        if (!IsInCloset)
            return;
        var prizes = Result.Items.Select((_, index) => _exchanger.GetSelectedItem(index)!).OrderBy(static item => item.Rarity);
        PutOn([.. prizes.Where(IsWearable)]);
    }

    /// <summary>On air, the avatar wears beside its own clothes what the owner has tapped in the grid.</summary>
    private void WearPicked()
    {
        if (_mode != GachaViewMode.Live)
            return;
        _tryingOn?.Dispose();
        _tryingOn = null;
        if (_grid?.GetSelected().FindAll(IsWearable) is { Count: > 0 } picked)
            TryOn([.. picked.Select(prize => _gachaService.GetPreferredPartsSet(prize)!)]);
    }

    private void TryOn(IReadOnlyList<GachaPartsSet> prizes)
    {
        _tryingOn ??= _liveClosetService.KeepEdits();
        _liveClosetService.TryOn(prizes);
    }

    private bool IsWearable(GachaItem prize) =>
        _gachaService.GetPreferredPartsSet(prize)?.PartsSet is { CategoryEnum: not PartsSetCategory.AvatarEmote };

    private void PutOn(GachaItem[] prizes)
    {
        GachaPartsSet[] partsSets = [.. prizes.Select(prize => _gachaService.GetPreferredPartsSet(prize)!)];
        foreach (var (prize, partsSet) in prizes.Zip(partsSets))
            _wornPrizes.Add(partsSet.PartsSetId, isNew: !prize.Duplicated);
        _closetService.SelectPartsSetListWithColor(partsSets);
    }

    private void Wear(GachaItem? drawn)
    {
        var prize = _gachaService.GetPreferredPartsSet(drawn);
        if (prize is not { PartsSet: { CategoryEnum: var category } item })
            return;
        if (category == PartsSetCategory.AvatarEmote)
        {
            if (IsInCloset)
                _closetService.PlaySelectedAvatarEmote(new SelectedAvatarEmote(0, item.Id, item.Thumbnail));
            return;
        }
        if (IsInCloset)
            PutOn([drawn!]);
        else if (_mode is GachaViewMode.Live or GachaViewMode.Normal)
            TryOn([prize]);
    }
}
