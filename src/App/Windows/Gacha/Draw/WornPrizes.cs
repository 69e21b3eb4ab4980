namespace Tesmira.Features;

/// <summary>
/// What the avatar wears because it was drawn, until the user has said whether it stays on. What else of the gacha they have tried on comes off, even if
/// they own it.
/// </summary>
public sealed class WornPrizes
{
    private readonly HashSet<int> _ids = [];
    private readonly HashSet<int> _newIds = [];

    /// <summary>Whether they stay on, if the user has said so together with their colours.</summary>
    private bool? _staysOn;

    /// <summary>Whether the user has said so, and nobody has seen to it yet.</summary>
    public bool StaysOn => _staysOn == true;

    /// <summary>The parts sets.</summary>
    public IReadOnlySet<int> Ids => _ids;

    /// <summary>Those that the user didn't have before. Only about these they are asked.</summary>
    public IReadOnlySet<int> NewIds => _newIds;

    /// <summary>What the user is being asked about. Whoever leaves without an answer, such as for a call, is asked again.</summary>
    public IReadOnlyList<IPartsSetIdAndColor> InQuestion { get; private set; } = [];

    public void Add(int partsSetId, bool isNew)
    {
        _ids.Add(partsSetId);
        if (isNew)
            _newIds.Add(partsSetId);
    }

    public void Answer(bool? staysOn) => _staysOn = staysOn;

    public bool? TakeAnswer()
    {
        var answer = _staysOn;
        _staysOn = null;
        return answer;
    }

    public void AskAbout(IReadOnlyList<IPartsSetIdAndColor> prizes) => InQuestion = prizes;

    /// <summary>
    /// The closet opens. It may have been closed before the last reveal ended: the avatar wears its saved look again, with what the user is asked about once
    /// more.
    /// </summary>
    public void KeepInQuestion()
    {
        _staysOn = null;
        _ids.IntersectWith(InQuestion.Select(static item => item.PartsSetId));
        _newIds.IntersectWith(_ids);
    }

    /// <summary>The user has decided, or has dressed since.</summary>
    public void Clear()
    {
        _staysOn = null;
        InQuestion = [];
        _ids.Clear();
        _newIds.Clear();
    }
}
