/*
 * Shows a board for one fixed fish, with its picture and name, and a single discovery entry. The
 * view loads the fish by itself when it initializes; the discovery is passed in separately through
 * SetMyDiscoveryRank, which hands it on to the list item.
 */
namespace Tesmira.Fishing;

public sealed record WantedListBindData(string? TextDummy);

/// <summary>The poster of the rare fish that everybody is after.</summary>
public sealed class WantedListPresenter : ModalManagePresenterBase
{
    public override string DisplayName => GameLocalizer.GetString("common_label_rare_fish_discovery_board");

    public override Task OnPressHeadersButton(object? bindData) => CloseStack();
}

public sealed class WantedListView : ModalManageViewBase
{
    private const int WantedFishId = 726;

    [Inject]
    private readonly VodoResourceManager _resources;

    [Authored]
    private readonly Image _fishImage;

    [Authored]
    private readonly TextGraphic _fishDiscover;

    [Authored]
    private readonly WantedListItem _wantedListItem;

    public void SetMyDiscoveryRank(int rank, List<Sprite> playerFaces, long discoverUnixTimeStamp) =>
        _wantedListItem.Initialize(rank, playerFaces, discoverUnixTimeStamp);

    protected override Task OnInitialize(bool isPlayer)
    {
        _fishDiscover.LocalizeFormatted("wanted_label_discovery", GameLocalizer.GetString($"fish_name_{WantedFishId}"));
        // The picture's task is returned rather than dropped, so initialization is complete only
        // once the replacement is.
        return _fishImage.Replace(cancel => _resources.GetFishSprite(WantedFishId, cancel));
    }
}

/// <summary>A discovery: its rank, who made it, and when.</summary>
public sealed class WantedListItem : Component
{
    [Authored]
    private readonly RankBadge _rankBadge;

    [Authored]
    private readonly List<Image> _playerFace = [];

    [Authored]
    private readonly TextGraphic _discoverTime;

    public void Initialize(int point, List<Sprite> playerFaces, long discoverUnixTimeStamp)
    {
        _rankBadge.Show(point);
        // Zip stops at the shorter list: with three images and five faces, the last two faces are
        // not shown.
        foreach (var (image, face) in _playerFace.Zip(playerFaces))
            image.ShowOrHide(face);
        // The format pads only the minutes, as in 4/3 9:05.
        _discoverTime.Text = DateTimeUtility.GetJSTStringWithTimeZone(discoverUnixTimeStamp, "M/d H:mm");
    }
}
