/*
 * Rebuilds the whole text from the match's members whenever a value of the personal variable
 * changes.
 */
namespace Tesmira.Worlds;

/// <summary>Writes who has how much of a personal variable, the most first, such as "Mia 3 · Ben 2". Whoever has nothing is left out.</summary>
public sealed class WorldPersonalScores : Component
{
    [Authored]
    private readonly WorldPersonalIntVariableDefinition _definition;

    [Authored]
    private readonly TextGraphic _text;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    [Inject]
    private readonly WorldUsernameManager _usernames;

    /// <summary>
    /// The prepended 0 writes the text once at the start; the id is ignored. Switch cancels a write
    /// that is still waiting for names, so it can't overwrite a newer one.
    /// </summary>
    protected override void OnStart() =>
        _definition.OnValueChanged.Prepend(0).SubscribeAwait((_, cancel) => WriteAsync(cancel), AwaitOperation.Switch).AddTo(this);

    private async ValueTask WriteAsync(CancellationToken cancel)
    {
        // ToList fixes the scores before the awaits below. Negative scores are dropped too, and
        // ties keep the members' order.
        var scores = _matchManager
            .Match.EnumerateAllMembers()
            .Select(member => (member.PumloId, Score: _definition.TryGetValue(member.MemberId, out var score) ? score : 0))
            .Where(static member => member.Score > 0)
            .OrderByDescending(static member => member.Score)
            .ToList();
        var words = new List<string>();
        foreach (var (id, score) in scores)
            words.Add($"{await _usernames.GetUsernameAsync(id, cancel)} {score}");
        _text.Text = string.Join(" · ", words);
    }
}
