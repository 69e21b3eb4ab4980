namespace Tesmira.Features;

// The prize of the shown page, on the avatar.
public sealed partial class GachaResultDialog
{
    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly LiveClosetService _liveClosetService;

    /// <summary>On air only what the owner picks in the end stays on.</summary>
    private IDisposable? _tryingOn;

    private GachaResultGift? Reveal => Owner.GetAbove<GachaResultGift>();

    /// <summary>The dialog appears at the moment at which the capsule opens.</summary>
    protected override void OnEnable()
    {
        if (Result.DisplayIndex < Result.Items.Count)
            Wear(_gachaService.GetPreferredPartsSet(_exchanger.GetSelectedItem(Result.DisplayIndex)));
    }

    protected override void OnDisable()
    {
        if (Reveal is { } reveal)
            reveal.Shown = PartsSetCategory.None;
    }

    private void Wear(GachaPartsSet? prize)
    {
        if (prize is not { PartsSet: { CategoryEnum: var category } item })
            return;
        var isInCloset = _mode == GachaViewMode.Normal && _closetService.IsModeGacha;
        if (category == PartsSetCategory.AvatarEmote)
        {
            if (isInCloset)
                _closetService.PlaySelectedAvatarEmote(new SelectedAvatarEmote(0, item.Id, item.Thumbnail));
            return;
        }
        if (Reveal is { } reveal)
        {
            reveal.Shown = category;
            reveal.Sheet = ResultSheet;
        }
        if (_mode == GachaViewMode.Live)
        {
            _tryingOn ??= _liveClosetService.KeepEdits();
            _liveClosetService.TryOn(prize);
        }
        else if (isInCloset)
            _closetService.SelectPartsSetListWithColor([prize]);
    }
}
