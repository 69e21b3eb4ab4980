/*
 * Drives the panel where pieces are searched, opened, stepped through and tuned. Create hands over
 * the bench and servers, on which OnStart relies when it wires the events and opens an exact
 * match. A chosen piece goes through OpenAsync, which swaps the list for the piece's view, to
 * ShowAsync, which opens it on the bench and builds its knobs and steps. A save ends in ShowSaved,
 * which shows the same piece again and keeps the noted taps for WayBack to repeat. All of them
 * write to one message, whose state is in _showsFault and _shownLine.
 */
using System.Globalization;

namespace Tesmira.Workshop;

/// <summary>The window's right side: a list of pieces, and the steps and knobs of the open one.</summary>
internal sealed class WorkshopPanel : Component
{
    private const string Templates = "Workshop/";

    private const StringComparison AnyCase = StringComparison.OrdinalIgnoreCase;

    [Authored]
    private readonly InputField _searchField;

    [Authored]
    private readonly SceneObject _pieces;

    [Authored]
    private readonly SceneObject _open;

    [Authored]
    private readonly TextGraphic _group;

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly Button _againButton;

    [Authored]
    private readonly SceneObject _tools;

    [Authored]
    private readonly TextGraphic _message;

    /// <summary>Kept here, since saves are reported on threads on which there is no current app.</summary>
    private readonly Frame _frame = App.Frame;

    /// <summary>
    /// Replaced after each save, since pieces may have come, gone or changed.
    /// </summary>
    private IReadOnlyList<Piece> _all = Piece.FindAll();
    private Bench _bench = null!;
    private InProcessServers _servers = null!;
    private WayBack _wayBack = null!;
    /// <summary>
    /// While true, further faults are dropped. ShowMessage resets it.
    /// </summary>
    private bool _showsFault;

    /// <summary>The source that the message shows, which a click on it copies. Null if it shows something else.</summary>
    private (string File, string Code)? _shownLine;

    /// <summary>Lists the pieces whose names contain these words. If only one can be meant, it is opened at once.</summary>
    public static void Create(Bench bench, InProcessServers servers, string words)
    {
        var panel = App.Assets.Load<ObjectTemplate>(Templates + "Panel")!.Create().Require<WorkshopPanel>();
        panel.Owner.KeepOnSceneChange();
        // WayBack looks here to tell the panel's own controls from those of the piece, whose taps
        // alone it notes.
        App.Screen.Side = panel.Owner.Require<Canvas>();
        panel._bench = bench;
        panel._servers = servers;
        // Only fills the field; OnStart lists the matches and opens the piece.
        panel._searchField.Text = words;
    }

    protected override void OnStart()
    {
        HotReload.Warm();
        _wayBack = new WayBack(this);
        _searchField.Changed.Subscribe(ShowList).AddTo(this);
        _searchField.Submitted.Subscribe(_ => OpenFirst()).AddTo(this);
        // While the list shows, a click leaves the selection alone, so that words can be edited.
        _searchField.Owner.Watch(PointerAction.Click).Where(_ => _open.Active).Subscribe(_ => SelectSearch()).AddTo(this);
        // Starts afresh: OpenAsync forgets the noted taps, whereas a save repeats them.
        _againButton.Clicked.Subscribe(_ => OpenAsync(_bench.Open!).Forget()).AddTo(this);
        HotReload.Updated += ShowSaved;
        // Both reports are posted to the frame, because they touch the interface and the assets.
        new ContentWatcher(files => _frame.Post(() => ShowSavedAsync(files).Forget()), fault => _frame.Post(() => ShowSavedFault(fault))).AddTo(this);
        _message.Owner.On(PointerAction.Click).Subscribe(_ => Copy()).AddTo(this);
        App.Log.Written.Where(static entry => entry.Level == LogLevel.Error).Subscribe(entry => ShowFault(entry.Message)).AddTo(this);
        // The list comes first, since ShowList hides the open piece; the other way round it would
        // cover the one just opened.
        ShowList(_searchField.Text);
        if (FindExact(_searchField.Text) is { } exact)
            OpenAsync(exact).Forget();
    }

    /// <summary>
    /// The event is static and would otherwise keep the destroyed panel alive and call it at the
    /// next save.
    /// </summary>
    protected override void OnDestroy() => HotReload.Updated -= ShowSaved;

    private void ShowMessage(string message)
    {
        _showsFault = false;
        _shownLine = null;
        _message.Text = message;
        _message.Color = new Color(0.54f, 0.58f, 0.67f);
    }

    /// <summary>Shows the first fault, from which others follow, until the next message.</summary>
    private void ShowFault(string message)
    {
        if (_showsFault)
            return;
        _showsFault = true;
        // A click then copies the fault's text and not the code of an earlier line.
        _shownLine = null;
        _message.Text = message;
        _message.Color = new Color(1, 0.55f, 0.5f);
    }

    private void ShowLine((string File, string Code) line, string hint)
    {
        ShowMessage($"{line.File}\n\n{line.Code}\n\n{hint}");
        // Set after ShowMessage, which clears it.
        _shownLine = line;
    }

    private void Copy()
    {
        // Copies the bare code, without file name and hint, or else the whole message.
        App.Input.Clipboard = _shownLine?.Code ?? _message.Text;
        if (_shownLine is { } line)
            ShowLine(line, "Copied.");
    }

    /// <summary>A save may mend the fault that is shown, or bring another one.</summary>
    private void ShowSavedFault(string message)
    {
        // Resets _showsFault, without which ShowFault would keep the old fault.
        ShowMessage("");
        ShowFault(message);
    }

    /// <summary>Opens the current piece again, with the saved code or content. A live would take half a minute to get there.</summary>
    private void ShowSaved() =>
        _frame.Post(() =>
        {
            // Looks the open piece up again by name below, so that its new code runs. If the name
            // is gone, the old piece is shown once more. ShowAsync is called directly, which keeps
            // the noted taps.
            _all = Piece.FindAll();
            if (_pieces.Active)
                ShowList(_searchField.Text);
            if (_bench.IsOnAir)
                ShowMessage($"{_bench.Source}\n\nSaved. {_bench.SavedHint}".Trim());
            else if (_bench.Open is { } open)
                ShowAsync(_all.FirstOrDefault(piece => piece.Name == open.Name, open)).Forget();
        });

    private async Task ShowSavedAsync(IReadOnlyList<SavedFile> files)
    {
        // Served files go to the content folder, from which the servers read; the others replace
        // the loaded assets in memory.
        foreach (var file in files)
            if (file.IsServed)
                await File.WriteAllBytesAsync(Path.Combine(AppSetup.ContentFolder, file.Path), file.Bytes);
            else
                App.Assets.Replace(file.Path, file.Bytes);
        if (files.Any(static file => file.Path.StartsWith(Localizer.DefaultLocalizeResourceRootPath)))
            ReadTexts();
        // Servers read their files when they start.
        if (files.Any(static file => file.IsServed))
        {
            // The restart alone is not enough: the piece may open only when the host app holds the
            // new servers, which shows as a different object.
            var previousServers = HostApp.Current.Servers;
            await _servers.RestartAsync();
            await App.Frame.Until(() => HostApp.Current.Servers != previousServers);
        }
        // Comes last, so that the piece opens with the new files, texts and servers in place.
        ShowSaved();
    }

    /// <summary>Reads the texts again, which the program does only once by itself.</summary>
    private static void ReadTexts()
    {
        // Read before Clear, so that Setup gets the same region and language again.
        var region = Localizer.GetRegion();
        var language = Localizer.GetLanguageString();
        Localizer.Clear();
        Localizer.Setup(region, language, null);
    }

    /// <summary>The pieces whose names hold the words, or the file at this path.</summary>
    private List<Piece> Matching(string words) => File.Exists(words) ? [AssetViewer.PieceOf(words)] : [.. _all.Where(piece => piece.Matches(words))];

    /// <summary>The piece with just this title, or the only one that matches.</summary>
    private Piece? FindExact(string words)
    {
        // For "Park", a piece titled "Park" wins over "Sparkler", although both match. Two pieces
        // with that same title give null, as do several matches without an exact one.
        var matching = Matching(words);
        return matching.FindAll(piece => piece.Title.Equals(words, AnyCase)) is [var titled] ? titled
            : matching is [var only] ? only
            : null;
    }

    private void ShowList(string words)
    {
        // Whether _pieces is active also tells the other methods that the user is searching.
        // ShowAsync then leaves the noted taps alone.
        _wayBack.IsNoting = false;
        _open.Active = false;
        _pieces.Active = true;
        var list = _pieces.Find("Content")!;
        list.DestroyChildren();
        var matching = Matching(words);
        if (matching.Count == 0)
            Add(list, "Heading").Require<TextGraphic>().Text = "No piece is called that";
        foreach (var group in matching.GroupBy(static piece => piece.Group))
        {
            Add(list, "Heading").Require<TextGraphic>().Text = group.Key;
            foreach (var piece in group)
                AddButton(list, piece.Title, () => OpenAsync(piece));
        }
    }

    /// <summary>The words have found the open piece, so the next ones replace them.</summary>
    private void SelectSearch()
    {
        // From the first character to the last, so everything is selected.
        _searchField.Anchor = 0;
        _searchField.Caret = _searchField.Text.Length;
    }

    private void OpenFirst()
    {
        // Keys are for the piece now, no longer for the search.
        App.Ui.Focus = null;
        // MaxBy ranks true above false and keeps the first of equals. Without a match it gives
        // null, and nothing opens.
        var words = _searchField.Text;
        // Prefers a match at the beginning of a word: "Park" means the park, not a sparkler.
        if ((FindExact(words) ?? Matching(words).MaxBy(piece => $" {piece.Title}".Contains($" {words}", AnyCase))) is { } piece)
            OpenAsync(piece).Forget();
    }

    /// <summary>
    /// For a piece the user chose. Taps noted in the one before would make no sense here, so they
    /// are forgotten before ShowAsync could repeat them.
    /// </summary>
    private Task OpenAsync(Piece piece)
    {
        _pieces.Active = false;
        _open.Active = true;
        _wayBack.Forget();
        return ShowAsync(piece);
    }

    private async Task ShowAsync(Piece piece)
    {
        // Off until the end, or WayBack would note the taps it repeats and double them.
        _wayBack.IsNoting = false;
        _group.Text = piece.Group;
        _title.Text = piece.Title;
        // Emptied before the wait, so that nobody turns knobs of a piece that is closing.
        _tools.Find("Content")!.DestroyChildren();
        ShowMessage("Opening …");
        try
        {
            await _bench.OpenPieceAsync(piece);
            ShowTools();
            // An error logged during the opening stays in view and is not covered by the source.
            if (!_showsFault)
                ShowMessage(_bench.Source ?? "");
            // Taps would take the focus from the search.
            if (_pieces.Active)
                return;
            // The lifetime is read after the opening, so it is the new piece's, and the repeating
            // ends with that piece.
            await _wayBack.GoAsync(_bench.Lifetime);
            _wayBack.IsNoting = true;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            // The filter lets cancellation pass, so a piece that is left during the opening does
            // not show up as a fault.
            ShowFault(error.Message);
        }
    }

    private void ShowTools()
    {
        var tools = _tools.Find("Content")!;
        // Emptied a second time, since another call may have filled it while this one waited for
        // the bench.
        tools.DestroyChildren();
        if (_bench.Knobs.Count > 0)
            Add(tools, "Heading").Require<TextGraphic>().Text = "Knobs";
        foreach (var knob in _bench.Knobs)
            AddKnob(tools, knob);
        if (_bench.Steps.Count > 0)
            Add(tools, "Heading").Require<TextGraphic>().Text = "Steps";
        foreach (var step in _bench.Steps)
            AddStep(tools, step);
    }

    private void AddStep(SceneObject tools, BenchStep step)
    {
        var row = AddButton(tools, step.Name, () => RunAsync(step));
        var dot = row.Find("Dot")!;
        dot.Active = true;
        // Moves the label to the right to make room for the dot.
        row.Find("Label")!.Rect.OffsetMin = new Vector2(30, 0);
        step.State.Subscribe(state => dot.Require<Image>().Color = ColorOf(state)).AddTo(row);
    }

    private async Task RunAsync(BenchStep step)
    {
        // Taken before the wait: afterwards the bench may hold another piece, and this step's
        // failure must not appear in that one's message.
        var piece = _bench.Lifetime;
        var running = step.RunAsync();
        // Clears the fault of an earlier step, so that a failure of this one can be shown below.
        ShowMessage(_bench.Source ?? "");
        await running;
        if (step.Failure != null && !piece.IsCancellationRequested)
            ShowFault(step.Failure);
    }

    private void AddKnob(SceneObject tools, Knob knob)
    {
        switch (knob)
        {
            case NumberKnob number:
                AddSlider(AddLook(tools, "NightSliderRow", knob), number);
                break;
            case SwitchKnob { Value: var isOn }:
                var toggle = AddLook(tools, "NightToggleRow", knob).Require<Toggle>();
                toggle.IsOn = isOn.Value;
                // Skips the first value, so that only later changes reach the knob. The toggle
                // does not follow the knob in return.
                toggle.Changed.Skip(1).Subscribe(now => isOn.Value = now).AddTo(toggle);
                break;
            case ChoiceKnob choice:
                var row = AddLook(tools, "NightLinkRow", knob);
                // The text follows the knob, and a click changes only the knob, so the two cannot
                // differ.
                choice.Value.Subscribe(now => row.Find("Value")!.Require<TextGraphic>().Text = now).AddTo(row);
                row.Require<Button>().Clicked.Subscribe(_ => choice.Value.Value = Next(choice)).AddTo(row);
                break;
        }
    }

    private void AddSlider(SceneObject row, NumberKnob knob)
    {
        var slider = row.GetBelow<Slider>()!;
        // The limits come before the value, which may lie outside the template's own range.
        slider.Min = knob.Min;
        slider.Max = knob.Max;
        slider.WholeNumbers = knob.IsWhole;
        slider.Value = knob.Value.Value;
        var value = row.Find("Value")!.Require<TextGraphic>();
        knob.Value.Subscribe(now =>
            {
                // Without notice, or the slider would report a change that the user did not make,
                // and Touch would run for it.
                slider.SetWithoutNotice(now);
                // Two decimals below ten and none from there on: 9.876 reads "9.88" and 12.3 reads
                // "12". Negative numbers are below ten, so -12.34 keeps its decimals.
                value.Text = now.ToString(now < 10 ? "0.##" : "0", CultureInfo.InvariantCulture);
            })
            .AddTo(row);
        slider.Changed.Skip(1).Subscribe(_ => Touch()).AddTo(row);
        // A press on the handle does not change the value.
        slider.Owner.Watch(PointerAction.Press).Subscribe(_ => Touch()).AddTo(row);

        // Sets the knob, then reports the touch even when the value is the same, as after a mere
        // press on the handle.
        void Touch()
        {
            knob.Value.Value = slider.Value;
            knob.Touched.OnNext(slider.Value);
            ShowLineAsync().Forget();
        }
    }

    /// <summary>Waits until the piece shows the knobs' new values, since its line may depend on what is seen.</summary>
    private async Task ShowLineAsync()
    {
        // Ends with the piece, so no line of a closed piece is shown.
        await _frame.Next(_bench.Lifetime);
        if (_bench.LineToPaste?.Invoke() is { } line)
            ShowLine(line, "A click copies the code.");
    }

    /// <summary>
    /// Wraps round: with three choices, index 2 leads to (2 + 1) % 3 = 0. A value that is not among
    /// them has index -1 and leads to the first. An empty list throws.
    /// </summary>
    private static string Next(ChoiceKnob knob) => knob.Choices[(knob.Choices.ToList().IndexOf(knob.Value.Value) + 1) % knob.Choices.Count];

    private static Color ColorOf(StepState state) =>
        state switch
        {
            StepState.Running => new Color(0.3f, 0.75f, 0.92f),
            StepState.Done => new Color(0.36f, 0.82f, 0.55f),
            StepState.Failed => new Color(1, 0.42f, 0.38f),
            _ => new Color(0.54f, 0.58f, 0.67f),
        };

    private static SceneObject Add(SceneObject list, string template) => App.Assets.Load<ObjectTemplate>(Templates + template)!.Create(list);

    private static SceneObject AddLook(SceneObject list, string template, Knob knob)
    {
        var row = App.Assets.Load<ObjectTemplate>("Look/" + template)!.Create(list);
        row.Find("Label")!.Require<TextGraphic>().Text = knob.Name;
        // The group covers the whole row, so a disabled knob fades and ignores touches whatever
        // controls its template has.
        var group = row.Add<CanvasGroup>();
        knob.IsEnabled.Subscribe(isEnabled =>
            {
                group.Alpha = isEnabled ? 1 : 0.3f;
                group.TakesTouches = isEnabled;
            })
            .AddTo(row);
        return row;
    }

    /// <summary>
    /// Returns the row, so that AddStep can add its dot. The subscription ends with the row, which
    /// ShowList and ShowTools destroy when they rebuild.
    /// </summary>
    private static SceneObject AddButton(SceneObject list, string label, Func<Task> press)
    {
        var row = Add(list, "Row");
        row.Find("Label")!.Require<TextGraphic>().Text = label;
        row.Require<Button>().Clicked.Subscribe(_ => press().Forget()).AddTo(row);
        return row;
    }
}
