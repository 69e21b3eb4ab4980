namespace Engine;

/// <summary>
/// What would be lost if the program ended now. Features report here what the user is editing and what is being saved; whoever closes something asks.
/// What a call interrupts is kept here, until its window takes it up again.
/// </summary>
public sealed class UnsavedWork
{
    private readonly List<(Func<bool> HasEdits, Func<object?>? PutAside)> _edits = [];
    private readonly List<(object Work, bool IsEdited)> _putAside = [];
    private readonly List<Func<Task>> _drafts = [];
    private readonly BooleanCounter _saves = new();
    private readonly BooleanCounter _questions = new();
    private bool _isGivenUp;

    internal UnsavedWork() { }

    /// <summary>Whether there are edits that only the user can decide to save or to discard.</summary>
    public bool HasEdits => _edits.Exists(static edit => edit.HasEdits()) || _putAside.Exists(static kept => kept.IsEdited);

    /// <summary>Whether some of these edits would be lost if the user left their window for a while.</summary>
    public bool HasEditsToLose => _edits.Exists(static edit => edit.PutAside is null && edit.HasEdits());

    /// <summary>Whether something is on its way to the place that keeps it.</summary>
    public bool IsSaving => _saves.Value.CurrentValue && !_isGivenUp;

    /// <summary>Whether the user is being asked about their edits, so that nobody else asks the same.</summary>
    public bool IsAsked => _questions.Value.CurrentValue;

    /// <summary>Reports what the user edits, until the result is disposed.</summary>
    /// <param name="putAside">
    /// Returns what their window needs to go on after a call, in a class of its own: <see cref="TakeUp"/> finds it by that. Null if that is nothing now.
    /// Edits without this function end with their window.
    /// </param>
    public IDisposable ReportEdits(Func<bool> hasEdits, Func<object?>? putAside = null) => Add(_edits, (hasEdits, putAside));

    /// <summary>
    /// Reports how far the user has come, until the result is disposed. Nobody asks about that, but after a call they go on there, such as in front of the
    /// background that they have chosen for a photo.
    /// </summary>
    public IDisposable ReportStep(Func<object?> putAside) => ReportEdits(static () => false, putAside);

    /// <summary>Reports edits that need no decision: they are saved before the program ends. Until the result is disposed.</summary>
    public IDisposable ReportDraft(Func<Task> save) => Add(_drafts, save);

    /// <summary>Counts as a save until the result is disposed.</summary>
    public IDisposable HoldSaving() => _saves.Increment();

    /// <summary>Counts as a question about the edits until the result is disposed.</summary>
    public IDisposable HoldQuestion() => _questions.Increment();

    /// <summary>Call it before the user leaves the windows for a call.</summary>
    public void PutAside()
    {
        foreach (var (hasEdits, putAside) in _edits)
        {
            var isEdited = hasEdits();
            if (putAside?.Invoke() is { } work)
                _putAside.Add((work, isEdited));
        }
    }

    /// <summary>Puts aside what has only come after <see cref="PutAside"/>.</summary>
    public void Keep(object work) => _putAside.Add((work, false));

    /// <summary>Returns once what was put aside last in this class; null if there is nothing.</summary>
    public T? TakeUp<T>()
        where T : class
    {
        var index = _putAside.FindLastIndex(static kept => kept.Work is T);
        if (index < 0)
            return null;
        var work = (T)_putAside[index].Work;
        _putAside.RemoveAt(index);
        return work;
    }

    /// <summary>Call it when the user has been back, and has left again.</summary>
    public void ForgetPutAside() => _putAside.Clear();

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
