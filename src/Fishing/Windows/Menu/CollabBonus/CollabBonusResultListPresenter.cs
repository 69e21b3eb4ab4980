/*
 * Lists fishing partners under a row with the player's own rank and points. A player's client
 * requests the data and publishes it through retained synchronized values, while a viewer's client
 * requests no list and follows those values. On both sides a page ends up in Append, which drops
 * known partners and redraws the list. The handlers that load more on scrolling are attached only
 * after the first page has been awaited.
 */
namespace Tesmira.Fishing;

/// <summary>Whom the player has fished with, page by page. Viewers see the owner's list as it is scrolled.</summary>
public sealed class CollabBonusResultListPresenter : ModalManagePresenterBase
{
    private const int FirstPageSize = 36;
    /// <summary>
    /// The first request asks for 36 partners, each later one for 18.
    /// </summary>
    private const int RequestCount = FirstPageSize / 2;

    /// <summary>The next page is requested when the end of the list is this near.</summary>
    private const float PagingMargin = 100;

    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    [Inject]
    private readonly DownloadImageManager _images;

    [Authored]
    private readonly RowList _partnerList;

    [Authored]
    private readonly SceneObject _emptyText;

    [Authored]
    private readonly RankingItem _selfRow;

    [Authored]
    private readonly GameButton _collabRankingButton;

    /// <summary>
    /// The rows read this list by index, so each change has to be followed by RowList.Show with the
    /// new count.
    /// </summary>
    private readonly List<CollabBonus> _partners = [];
    /// <summary>
    /// Guards _offset: two requests at once would read the same offset and fetch the same page
    /// twice.
    /// </summary>
    private readonly AsyncLock _paging = new();
    private SynchronizedValue<CollabBonusGetResponse?> _self = null!;
    private SynchronizedValue<CollabBonusResponse?> _page = null!;
    /// <summary>
    /// Counts the partners received, not those shown. If 18 arrive and 2 of them are already known,
    /// it grows by 18 and the list by 16.
    /// </summary>
    private int _offset;

    public override string DisplayName => GameLocalizer.GetString("common_ui_collaboration_results_header_label");

    public override Task OnPressHeadersButton(object? bindData) => CloseStack();

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        _self = Synchronized.Retained<CollabBonusGetResponse?>("CollabBonusGetResponse");
        _page = Synchronized.Retained<CollabBonusResponse?>("CollabBonusResponse");
        var scroll = Synchronized.Retained<float>("_collabBonusResultListScrollPositionSv");
        var opensRanking = Synchronized.Retained<bool>("_rankingViewOpenSv");
        _partnerList.Bind<CollabBonusResultListItem>((row, index) => row.Show(_partners[index], _images));
        _collabRankingButton.Taps(IsPlayer).Subscribe(_ => OnPressCollabPointRanking()).AddTo(this);
        if (!IsPlayer)
        {
            _partnerList.BlockTouches();
            _collabRankingButton.Owner.Active = false;
            _self.GetReactivePropertyOfHost().WhereNotNull().Subscribe(SetSelfData).AddTo(this);
            // Null is let through here, unlike for _self, because Append needs it as the signal to
            // clear.
            _page.GetReactivePropertyOfHost().Subscribe(Append).AddTo(this);
            scroll.GetReactivePropertyOfHost().Subscribe(offset => _partnerList.Offset = offset).AddTo(this);
            opensRanking.GetReactivePropertyOfHost().Where(static opens => opens).Subscribe(_ => OnPressCollabPointRanking()).AddTo(this);
            return;
        }
        // Retained values can outlast an earlier opening. Resetting them before the first request
        // keeps viewers from adding new pages to an old list.
        _self.SetValue(null);
        _page.SetValue(null);
        opensRanking.SetValue(false);
        var self = await _apiAdapter.GetSelfCollabBonus(Lifetime);
        _self.SetValue(self);
        SetSelfData(self);
        await RequestPage(FirstPageSize);
        // Watched only from here on, so that scrolling can't ask for more while the first page is
        // still loading.
        var offsets = App.Frame.Watch(() => _partnerList.Offset);
        offsets.Where(_ => _partnerList.Remaining < PagingMargin).Subscribe(_ => RequestPage(RequestCount).Forget()).AddTo(this);
        // Sends at most about ten positions a second, the latest of each interval.
        if (PlayerManager.IsOwner)
            offsets.ThrottleLast(TimeSpan.FromSeconds(0.1)).Subscribe(scroll.SetValue).AddTo(this);
    }

    private void SetSelfData(CollabBonusGetResponse self) =>
        _selfRow.SetupDisplayData(
            new()
            {
                Rank = self.Ranking,
                Score = self.TotalCollabPoint,
                IconUrl = self.IconUrl,
            },
            _images
        );

    private Task RequestPage(int count) =>
        _paging.TryRunAsync(
            async cancel =>
            {
                var page = await _apiAdapter.GetCollabBonusList(cancel, _offset, count);
                // An empty later page is neither counted nor published. An empty first page goes
                // on, because it is what turns on the empty text here and for the viewers.
                if (_offset > 0 && page.CollabBonusList is not { Count: > 0 })
                    return;
                _offset += page.CollabBonusList?.Count ?? 0;
                _page.SetValue(page);
                Append(page);
            },
            Lifetime
        );

    /// <summary>Null clears the list, because the owner's starts over.</summary>
    private void Append(CollabBonusResponse? page)
    {
        if (page is null)
            _partners.Clear();
        // ExceptBy compares by user id and yields each id once, so it also removes repeats within
        // the page itself.
        _partners.AddRange([
            .. (page?.CollabBonusList ?? []).ExceptBy(_partners.Select(static known => known.UserId), static partner => partner.UserId),
        ]);
        _partnerList.Show(_partners.Count);
        // While no page has arrived the list is still loading, which is not the same as having no
        // partners.
        _emptyText.Active = page is not null && _partners.Count == 0;
    }

    private void OnPressCollabPointRanking()
    {
        SoundManager.PlaySE(VodoSoundNames.SeButtonSelect01);
        SubjectOnPush.OnNext(new("RankingListView", new RankingBindData(RankingType.CollaborationPoint), null, ModalHeadersButtonType.Back, true));
    }
}

/// <summary>A partner. A tap turns their name into the day of the last trip together, and back.</summary>
[Needs(typeof(Toggle))]
public sealed class CollabBonusResultListItem : PersonRow
{
    [Authored]
    private readonly TextGraphic _textScore;

    [Authored]
    private readonly TextGraphic _textTime;

    [Authored]
    private readonly SceneObject _nameSide;

    public void Show(CollabBonus partner, DownloadImageManager images)
    {
        ShowPerson(partner.Nickname, partner.IconUrl, images);
        // Affects the name of the weekday: Japanese gets its own, and every other language gets
        // the English one, as in "03/07 Fri". The day is that of the device's time zone.
        var culture = Localizer.FindCulture(Localizer.GetLanguageString() == "ja" ? "ja-JP" : "en-US");
        _textTime.Text = DateTimeOffset.FromUnixTimeSeconds(partner.LastCollabTime).ToLocalTime().ToString("MM/dd ddd", culture);
        _textScore.Text = $"{partner.CollabPoint}";
        // A row that is filled again starts with the name, even if it was last turned to the date.
        Owner.Require<Toggle>().IsOn = true;
    }

    protected override void OnCreate() =>
        Owner
            .Require<Toggle>()
            .Changed.Subscribe(showsName =>
            {
                _nameSide.Active = showsName;
                _textTime.Owner.Active = !showsName;
            })
            .AddTo(this);
}
