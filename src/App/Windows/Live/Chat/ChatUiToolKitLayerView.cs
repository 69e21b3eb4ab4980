namespace Tesmira.Features;

/// <summary>The chat of a live: a list that grows at the bottom, with a button that leads back there, and the field to join in.</summary>
public sealed class ChatUiToolKitLayerView : Component
{
    private const float LongTapSeconds = 0.8f;

    /// <summary>Where only a few lines have room, one isn't drawn when more than this is cut off it.</summary>
    private const float MaxCut = 3;

    /// <summary>Elsewhere, and for the latest, it is drawn while this much of it can be read.</summary>
    private const float MinLeft = 14;

    /// <summary>Whoever looks for clues reads again what has been said.</summary>
    private const float ClueFadeDelaySeconds = 60;

    /// <summary>Over other games, and for what was said before one with clues.</summary>
    private const float GameFadeDelaySeconds = 20;

    /// <summary>
    /// Whoever comes back to the studio finds there what was said shortly before, however soon it has faded in the world. And where lines cover those who
    /// walk or dress, each stays only for so long.
    /// </summary>
    private const float RecentSeconds = 60;

    /// <summary>How long a comment is seen over the gifts before the owner, also when others follow it at once.</summary>
    private const float SecondsToRead = 8;

    /// <summary>How long a gift stands out from the comments. Several such lines would cover a third of the picture.</summary>
    private const float GiftNewsSeconds = 20;

    private const float FadeSeconds = 0.6f;

    /// <summary>That of two lines.</summary>
    private const float ShortCommentHeight = 40;

    [Authored]
    private readonly ScrollElement _commentScroll;

    /// <summary>Fills the space above the first lines, so that they start at the lower edge.</summary>
    [Authored]
    private readonly Element _filler;

    [Authored]
    private readonly Button _jumpToLatestButton;

    [Authored]
    private readonly CommentField _commentField;

    [Authored]
    private readonly ChatCell _comment;

    [Authored]
    private readonly ChatCell _notice;

    [Authored]
    private readonly ChatCell _gift;

    [Inject]
    private readonly NetworkImageCacheService _networkImageCacheService;

    private readonly Dictionary<string, ChatCell> _cells = [];
    private readonly ChatSpeech _speech = new();
    private readonly Subject<ChatReceiveData> _onAddComment = new();
    private readonly Subject<ChatReceiveData> _onClickChatCell = new();
    private readonly Subject<ChatReceiveData> _onLongTapChatCell = new();
    private ChatReading _reading = null!;
    private CanvasGroup _lines = null!;
    private Mask _mask = null!;
    private float _softTop;
    private float _topOfNews;
    private double _latestAt;
    private double _cluesSince;

    /// <summary>What had been said before this was old when the user came to a world or left it.</summary>
    private double _leftBehindUntil = double.NegativeInfinity;

    /// <summary>When the user has last shown the comments again.</summary>
    private double _shownSince = double.NegativeInfinity;

    public ChatPlace Place { get; private set; } = null!;

    /// <summary>Emits each message that is shown, also while the user hides the comments.</summary>
    public Observable<ChatReceiveData> OnAddComment => _onAddComment;

    /// <summary>Emits the message whose line was tapped.</summary>
    public Observable<ChatReceiveData> OnClickChatCell => _onClickChatCell;

    /// <summary>Emits the message whose line was held.</summary>
    public Observable<ChatReceiveData> OnLongTapChatCell => _onLongTapChatCell;

    /// <inheritdoc cref="CommentField"/>
    public CommentField CommentField => _commentField;

    /// <summary>The user whose turn it is in a game that is played by talking. See <see cref="ChatSpeech"/>.</summary>
    public string? Speaker
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            Place.HasSpeaker = value != null;
            _speech.End();
            // What has been said in the last turn no longer helps.
            ShowLatest();
        }
    }

    /// <summary>Whether comments may be clues in the game that is played. Then they stay longer.</summary>
    public bool HasClues
    {
        get;
        set
        {
            if (value && !field)
                _cluesSince = App.Time.Now;
            field = value;
        }
    }

    /// <summary>Where comments come, also while there are none. In render pixels; null while the user hides them.</summary>
    public Rect? PlaceOnScreen => AreCommentsHidden ? null : _mask.Owner.Rect.OnScreen();

    /// <summary>The lower end of that place, where the next comment comes.</summary>
    public Rect? PlaceOfNext =>
        PlaceOnScreen is { } place ? place with { Height = place.Height * Math.Min(1, ShortCommentHeight / _mask.Owner.Rect.Area.Height) } : null;

    private bool IsReadingBack => !_reading.FollowsLatest && !_reading.IsAtEnd;
    private bool AreCommentsHidden => !_commentScroll.Owner.Parent!.Require<CanvasGroup>().TakesTouches;

    /// <summary>Comments fade only where they cover something: whoever looks back at them would think that they are lost.</summary>
    private float FadeDelaySeconds =>
        Place.Mode switch
        {
            ChatUIType.DecoratingMode => 6,
            // Whoever looks for clothes looks at the sheet first.
            ChatUIType.DressingMode when !Place.IsBesideScene => 10,
            // A wide window shows most of a world beside the chat.
            ChatUIType.WorldMode => Place.IsBesideScene ? 20 : 6,
            // Who plays looks at the chat less often.
            ChatUIType.TopMode when !HasClues => GameFadeDelaySeconds,
            ChatUIType.BottomMode when Place.IsOverWalkingGame => GameFadeDelaySeconds,
            ChatUIType.TopMode when !Place.IsBesideScene => ClueFadeDelaySeconds,
            _ => float.PositiveInfinity,
        };

    /// <summary>What an opened comment takes, or a speech with what follows it. For these, the chat grows.</summary>
    private float HeightToRead
    {
        get
        {
            if (_reading.ShowsOnlyOpened)
                return _reading.Opened!.Height;
            if (_speech.First is { } first)
                return Place.IsLowBand ? _speech.Height : _commentScroll.Content.Place.Height - first.Top;
            if (Place.IsLowBand || Place.IsBesideScene || _reading.Latest == null)
                return 0;
            // In a narrow studio, the latest line is seen whole, however low the gifts lie, and for a while those before it.
            var news = _commentScroll.Content.Place.Height - _topOfNews;
            return Math.Max(_reading.Latest.Height, Math.Min(news, ChatPlace.NewsHeight));
        }
    }

    public void SetMode(ChatUIType mode)
    {
        if (Place.Mode == mode)
            return;
        var delay = FadeDelaySeconds;
        var isChangeOfPlace = mode == ChatUIType.WorldMode || Place.Mode == ChatUIType.WorldMode;
        Place.Mode = mode;
        if (isChangeOfPlace && mode is ChatUIType.BottomMode or ChatUIType.RoomMode)
            _leftBehindUntil = App.Time.Now - RecentSeconds;
        else if (isChangeOfPlace)
            _leftBehindUntil = Math.Max(_leftBehindUntil, App.Time.Now - Math.Min(delay, FadeDelaySeconds));
        _latestAt = App.Time.Now;
        _commentField.Owner.GetOrAdd<CanvasGroup>().Alpha = mode == ChatUIType.RevealMode ? 0 : 1;
        if (mode is not (ChatUIType.DecoratingMode or ChatUIType.DressingMode or ChatUIType.RevealMode))
            return;
        // The lines take no touches there, so the user could neither close an opened comment nor scroll to the latest one.
        ShowLatest();
    }

    public void AddComment(ChatReceiveData data)
    {
        if (data.ContentType is ChatContentType.Share or ChatContentType.Wearing or > ChatContentType.ModerateLog)
            return;

        _latestAt = App.Time.Now;
        // Whoever writes wants to see it, also if they have scrolled up.
        var isOwnComment = data is { IsSelf: true, IsResent: false, ContentType: ChatContentType.Streamer or ChatContentType.Viewer };
        _reading.StayAtEnd();
        if (isOwnComment)
            ShowLatest();
        var line = _reading.Latest;
        if (line == null || !data.Continues(line.Data))
            line = MakeCell(data.ContentType);
        _reading.Latest = line;
        _cells[data.CommentId] = line;
        line.AddedAt = _latestAt;
        line.Show(data);
        if (data.ContentType is ChatContentType.Streamer or ChatContentType.Viewer && data.PumloId == Speaker)
            _speech.Add(line);
        if (data.IsShownGift)
            line.AddGift(data.GiftDetail, _networkImageCacheService);
        line.ShowIconAsync(_networkImageCacheService).Forget();
        _onAddComment.OnNext(data);
    }

    public void RemoveComment(ChatReceiveData data)
    {
        // Consecutive gifts share a line, which goes only with the latest of them.
        if (data.CommentId == "" || !_cells.Remove(data.CommentId, out var cell) || cell.Data.CommentId != data.CommentId)
            return;
        _reading.Forget(cell);
        _speech.Remove(cell);
        cell.Owner.DestroyNow();
    }

    /// <summary>Updates a line whose message has changed.</summary>
    public void ReplaceComment(ChatReceiveData data)
    {
        if (_cells.TryGetValue(data.CommentId, out var cell))
            cell.Show(data);
    }

    public void UpdateCommentSize(CommentSize.Type size)
    {
        _commentScroll.SetClass("SmallCommentParent", size == CommentSize.Type.Small);
        _commentScroll.SetClass("MediumCommentParent", size == CommentSize.Type.Medium);
        _commentScroll.SetClass("LargeCommentParent", size == CommentSize.Type.Large);
        _reading.StayAtEnd();
    }

    protected override void OnCreate()
    {
        _lines = _commentScroll.Owner.Require<CanvasGroup>();
        _mask = _commentScroll.Owner.Parent!.Require<Mask>();
        _softTop = _mask.SoftTop;
        Place = new ChatPlace(Owner, Owner.Rect.Position.Y + _mask.Owner.Rect.OffsetMin.Y);
        _reading = new ChatReading(_commentScroll, _filler, Place);
    }

    protected override void OnStart()
    {
        _commentScroll.Content.HitTarget = false;
        App.Frame.Watch(() =>
                (
                    Area: Place.Find(HeightToRead, _reading.ShowsOnlyOpened),
                    Place.Mode,
                    Place.IsBesideScene,
                    Place.IsShortBand,
                    HasSpeech: _speech.First != null
                )
            )
            .Subscribe(now => PlaceLines(now.Area))
            .AddTo(this);
        Observable.Interval(TimeSpan.FromSeconds(0.15)).Where(_ => !_reading.IsHeld).Subscribe(_ => Place.GiveWay()).AddTo(this);
        var list = _commentScroll.Owner;
        list.Watch(PointerAction.Press).Subscribe(_ => _reading.IsHeld = true).AddTo(this);
        list.Watch(PointerAction.Release).Merge(list.Watch(PointerAction.Cancel)).Subscribe(_ => _reading.IsHeld = false).AddTo(this);
        // Only a drag counts as scrolling, not a tap on a line.
        list.Watch(PointerAction.BeginDrag)
            .Merge(list.Watch(PointerAction.Scroll))
            .Where(_ => !_reading.ShowsOnlyOpened)
            .Subscribe(_ =>
            {
                _reading.ReadBack();
                _speech.ShowSkipped();
            })
            .AddTo(this);
        _jumpToLatestButton.Clicked.Subscribe(_ => _reading.GoToEnd()).AddTo(this);
    }

    protected override void OnLate()
    {
        // Before the list scrolls to its end, or the newest lines would jump up for a moment.
        QuietenGifts();
        _reading.Scroll();
        _jumpToLatestButton.Owner.Active = IsReadingBack && !AreCommentsHidden && !_reading.ShowsOnlyOpened;
        UpdateFade();
        CullCells();
        MakeRoomForSpeech();
    }

    private void ShowLatest()
    {
        _reading.Open(null);
        _reading.GoToEnd();
    }

    private ChatCell MakeCell(ChatContentType type)
    {
        var kind = type switch
        {
            ChatContentType.Streamer or ChatContentType.Viewer => _comment,
            ChatContentType.Gift or ChatContentType.AvatarGift => _gift,
            _ => _notice,
        };
        var cell = kind.Copy(_commentScroll.Content.Owner);
        if (kind == _notice)
            cell.GrowOldAsync().Forget();
        // Hidden lines can still be dragged, to read back, unless they belong to another place.
        cell.Owner.OnTap(LongTapSeconds)
            .Where(_ => cell.IsDrawn)
            .Subscribe(isLong =>
            {
                if (isLong)
                    _onLongTapChatCell.OnNext(cell.Data);
                else if (cell == _reading.Opened || cell.IsCut || BeginsAbove(cell))
                    _reading.Open(cell == _reading.Opened ? null : cell);
                // A profile would cover the game, and whoever taps here wants to read on.
                else if (!Place.IsLowBand || !_speech.Contains(cell))
                    _onClickChatCell.OnNext(cell.Data);
            })
            .AddTo(cell);
        return cell;
    }

    /// <summary>Whether its first words have no room, as those of a long story over a game.</summary>
    private bool BeginsAbove(ChatCell cell) => Place.IsLowBand && cell.Top < _commentScroll.Offset.Y - MaxCut;

    private void MakeRoomForSpeech()
    {
        if (!Place.IsLowBand || !_reading.FollowsLatest || _reading.ShowsOnlyOpened || _speech.First is not { } first)
            return;
        if (_commentScroll.Content.Place.Height - first.Top > _commentScroll.Owner.Rect.Area.Height + MaxCut)
            _speech.SkipOldest(_cells.Values);
    }

    private void PlaceLines(Rect area)
    {
        _reading.StayAtEnd();
        var chat = Owner.Rect;
        var corner = area.Min - chat.Position;
        var lines = _mask.Owner.Rect;
        _reading.Grow(area.Height - lines.Area.Height);
        lines.OffsetMin = corner;
        lines.OffsetMax = corner + area.Size - chat.SizeDelta;
        _jumpToLatestButton.Owner.Rect.Position = new Vector2(lines.OffsetMax.X + Place.FreeWidthBeside, corner.Y + 6);
        var isInWorld = Place.Mode == ChatUIType.WorldMode;
        _commentScroll.SetClass("LowBand", Place.IsLowBand);
        _commentScroll.SetClass("BesideScene", Place.IsBesideScene && !isInWorld);
        _commentScroll.SetClass("BesideSpeech", Place.IsLowBand && _speech.First != null);
        _commentScroll.SetClass("WithoutOld", Place.IsLowBand || Place.Mode == ChatUIType.TopMode);
        var isWalking = !Place.IsBesideScene && (isInWorld || Place.Mode == ChatUIType.RoomMode);
        _commentScroll.SetClass("WalkingBand", isWalking);
        var isInGame = Place is { IsLowBand: true, Mode: ChatUIType.TopMode };
        _commentScroll.SetClass("GameBand", isInGame && area.Height >= ChatPlace.GameCommentHeight);
        _commentScroll.SetClass("HighBand", (isWalking || isInGame) && area.Height >= ChatPlace.LongCommentHeight);
        _commentScroll.SetClass("ShortBand", Place.IsShortBand);
        // A soft edge would take half of the few lines that have room.
        _mask.SoftTop = Place.IsLowBand || Place.IsShortBand ? 0 : _softTop;
    }

    /// <summary>Not while the user reads or writes, during a speech, nor right after they have shown the comments again.</summary>
    private void UpdateFade()
    {
        // Whoever shows them again wants to see them.
        if (AreCommentsHidden)
        {
            _leftBehindUntil = double.NegativeInfinity;
            _shownSince = App.Time.Now;
        }
        if (IsReadingBack || _reading.IsHeld || _reading.Opened != null || _speech.First != null || _commentField.IsWriting || AreCommentsHidden)
            _latestAt = App.Time.Now;
        var hasFaded = App.Time.Now - _latestAt > FadeDelaySeconds;
        var step = App.Time.Delta / FadeSeconds;
        _lines.Alpha = Math.Clamp(_lines.Alpha + (hasFaded ? -step : step), 0, 1);
        _lines.TakesTouches = !hasFaded;
    }

    /// <summary>Not while the user reads older lines or a long one, which would move when those above shrink.</summary>
    private void QuietenGifts()
    {
        if (!_reading.FollowsLatest || _reading.IsHeld || _reading.ShowsOnlyOpened)
            return;
        foreach (var cell in _cells.Values)
            if (cell.Data.IsShownGift)
                cell.SetIsPast(App.Time.Now - cell.AddedAt > GiftNewsSeconds);
    }

    /// <summary>
    /// Only lines up to one screen above and below the visible ones are drawn. None is of which the upper edge would leave only a sliver, and where half
    /// a line would be half the chat, none that it cuts, except the latest, the speaker's latest, and those to which the user has scrolled.
    /// </summary>
    private void CullCells()
    {
        var top = _commentScroll.Offset.Y;
        var height = _commentScroll.Owner.Rect.Area.Height;
        var minBottom = top + _mask.SoftTop + MinLeft;
        var end = _commentScroll.Content.Place.Height;
        _topOfNews = float.PositiveInfinity;
        foreach (var cell in _cells.Values)
        {
            var isNews = !Place.IsLowBand && IsNews(cell, end);
            if (isNews)
                _topOfNews = Math.Min(_topOfNews, cell.Top);
            cell.IsLeftBehind = cell != _reading.Opened && IsLeftBehind(cell);
            cell.IsDrawn =
                cell == _reading.Opened
                || (
                    cell.Bottom > top - height
                    && cell.Bottom < top + 2 * height
                    && !IsOutdated(cell)
                    && !cell.IsLeftBehind
                    && (
                        !_reading.FollowsLatest
                        || ((cell == _reading.Latest || cell == _speech.Latest || isNews || _mask.SoftTop > 0) && cell.Bottom > minBottom)
                        || cell.Top > top - MaxCut
                    )
                );
        }
    }

    /// <summary>Whether it has just come, and has room with all that followed.</summary>
    private static bool IsNews(ChatCell cell, float end) =>
        cell.IsComment && cell.Height > 0 && App.Time.Now - cell.AddedAt < SecondsToRead && end - cell.Top <= ChatPlace.NewsHeight;

    /// <summary>Whether it has faded in another place, or has covered people here for long enough. Whoever writes or scrolls back sees it.</summary>
    private bool IsLeftBehind(ChatCell cell) =>
        (cell.AddedAt < _leftBehindUntil || HasCoveredPeople(cell)) && _reading.FollowsLatest && !_speech.Contains(cell) && !_commentField.IsWriting;

    private bool HasCoveredPeople(ChatCell cell) =>
        Place.IsLowBand && Place.Mode != ChatUIType.TopMode && Math.Max(cell.AddedAt, _shownSince) < App.Time.Now - RecentSeconds;

    /// <summary>
    /// Whether it would only cover the game again, because a much newer line has come. Whoever writes or scrolls back sees it. What was said before a game
    /// with clues doesn't come back for who writes, either.
    /// </summary>
    private bool IsOutdated(ChatCell cell) =>
        Place is { IsLowBand: true, Mode: ChatUIType.TopMode }
        && _reading.FollowsLatest
        && !_speech.Contains(cell)
        && (
            (HasClues && cell.AddedAt < _cluesSince && cell.AddedAt < App.Time.Now - GameFadeDelaySeconds)
            || (!_commentField.IsWriting && cell.AddedAt < _reading.Latest!.AddedAt - ClueFadeDelaySeconds)
        );
}
