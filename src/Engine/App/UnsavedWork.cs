namespace Engine;

/// <summary>
/// What would be lost if the program ended now. Features report here what the user is editing and what is being saved; whoever closes something asks.
/// </summary>
public sealed class UnsavedWork
{
    private readonly List<(Func<bool> HasEdits, Action? PutAside)> _edits = [];
    private readonly List<Action> _steps = [];
    private readonly List<Func<Task>> _drafts = [];
    private readonly BooleanCounter _saves = new();
    private readonly BooleanCounter _questions = new();
    private bool _isGivenUp;

    internal UnsavedWork() { }

    /// <summary>Whether there are edits that only the user can decide to save or to discard.</summary>
    public bool HasEdits => _edits.Exists(static edit => edit.HasEdits());

    /// <summary>Whether some of these edits would be lost if the user left their window for a while.</summary>
    public bool HasEditsToLose => _edits.Exists(static edit => edit.PutAside is null && edit.HasEdits());

    /// <summary>Whether something is on its way to the place that keeps it.</summary>
    public bool IsSaving => _saves.Value.CurrentValue && !_isGivenUp;

    /// <summary>Whether the user is being asked about their edits, so that nobody else asks the same.</summary>
    public bool IsAsked => _questions.Value.CurrentValue;

    /// <summary>Reports what the user edits, until the result is disposed.</summary>
    /// <param name="putAside">Keeps the edits for the next opening of their window. Null if they end with it.</param>
    public IDisposable ReportEdits(Func<bool> hasEdits, Action? putAside = null) => Add(_edits, (hasEdits, putAside));

    /// <summary>The same for edits that a service keeps when their window closes, so that whoever leaves for a call finds them again.</summary>
    public IDisposable ReportKeptEdits(Func<bool> hasEdits) => ReportEdits(hasEdits, putAside: static () => { });

    /// <summary>
    /// Reports how far the user has come, until the result is disposed. Nobody asks about that, but after a call they go on there, such as in front of the
    /// background that they have chosen for a photo.
    /// </summary>
    public IDisposable ReportStep(Action putAside) => Add(_steps, putAside);

    /// <summary>Reports edits that need no decision: they are saved before the program ends. Until the result is disposed.</summary>
    public IDisposable ReportDraft(Func<Task> save) => Add(_drafts, save);

    /// <summary>Counts as a save until the result is disposed.</summary>
    public IDisposable HoldSaving() => _saves.Increment();

    /// <summary>Counts as a question about the edits until the result is disposed.</summary>
    public IDisposable HoldQuestion() => _questions.Increment();

    /// <summary>Call it before the user leaves the windows for a while, such as for a call: they go on with their edits afterwards.</summary>
    public void PutEditsAside()
    {
        foreach (var edit in _edits.FindAll(static edit => edit.HasEdits()))
            edit.PutAside?.Invoke();
        _steps.ForEach(static putAside => putAside());
    }

    /// <summary>Saves the drafts, and completes when nothing is being saved any more.</summary>
    public Task SaveAsync()
    {
        _drafts.ForEach(static save => save().Forget());
        return App.Frame.Until(() => !IsSaving);
    }

    /// <summary>The user would rather lose what is being saved than wait for it.</summary>
    public void GiveUp() => _isGivenUp = true;

    private static IDisposable Add<T>(List<T> list, T entry)
    {
        list.Add(entry);
        return Disposable.Create(() => list.Remove(entry));
    }
}
