/*
 * Maps each member's PumloId to their cell, and passes layouts and removals on to it. Calls for an
 * id without a cell do nothing, or return an empty name.
 */
namespace Tesmira.Features;

/// <summary>Holds the cells of a talk's members.</summary>
public sealed class VosselView : Component
{
    private readonly Dictionary<string, VosselChatterView> _chatters = [];

    [Authored]
    private readonly SceneObject _chatterParent;

    [Inject]
    private readonly VosselChatterView.Factory _chatterFactory;

    /// <summary>Does nothing for a member who has a cell.</summary>
    public void AddChatter(VosselAvatar avatar)
    {
        if (_chatters.ContainsKey(avatar.PumloId))
            return;
        var chatter = _chatterFactory.Create();
        _chatters[avatar.PumloId] = chatter;
        chatter.Owner.SetParent(_chatterParent, Keep.Local);
        // Assigned last, when the cell has its parent, since the presenter reacts by filling the
        // cell.
        chatter.Avatar.Value = avatar;
    }

    public string GetNickname(string pumloId) => _chatters.GetValueOrDefault(pumloId)?.Nickname ?? "";

    public void RemoveChatter(string pumloId)
    {
        // Forgotten at once, while the cell still fades out, so a member who returns gets a new
        // one.
        if (_chatters.Remove(pumloId, out var chatter))
            chatter.RemoveFromParent();
    }

    public void UpdateChatter(string pumloId, int index, (int Width, int Height) textureSize, Rect rect) =>
        _chatters.GetValueOrDefault(pumloId)?.UpdateLayout(index, textureSize, rect);
}
