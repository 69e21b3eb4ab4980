/*
 * Keeps an integer that is synchronised as four bytes, and draws it with its owner's member id and
 * nickname. Derived classes change Count, which makes IsDirty true until ClearIsDirty notes the
 * sent value. SyncUpdate looks up the name when the owner changes, and redraws from what is known
 * by then.
 */
namespace Tesmira.Worlds;

/// <summary>A shared number, shown with its owner's name. The two derived counters are examples of a synchronised component.</summary>
public abstract class WorldCounterBase : WorldSyncMonoBehaviour
{
    /// <summary>The count alone, large enough to be read in passing.</summary>
    [Authored]
    private readonly TextGraphic _number;

    [Authored]
    private readonly TextGraphic _text;

    [Inject]
    private readonly WorldUsernameManager _usernameManager;

    private int _sentCount;
    private string _ownerPumloId = "";
    private string _ownerName = "";
    private (int, string, int, string) _shown;

    public int Count { get; protected set; }

    public override bool IsDirty => Count != _sentCount;

    /// <summary>Shown below the count.</summary>
    protected string Footnote { get; set; } = "";

    public override void OnInitialized(byte[]? latestData)
    {
        if (latestData is not null)
            SetData(latestData);
    }

    public override byte[] GetData() => BitConverter.GetBytes(Count);

    /// <summary>
    /// Fewer than four bytes, such as an empty array, give 0, where ToInt32 would throw.
    /// </summary>
    public override void SetData(byte[] data) => Count = data.Length < sizeof(int) ? 0 : BitConverter.ToInt32(data);

    public override void ClearIsDirty() => _sentCount = Count;

    public override void SyncUpdate()
    {
        if (TryGetMatchMember(ComponentOwnerMemberId, out var owner) && owner.PumloId != _ownerPumloId)
            FetchOwnerNameAsync(owner.PumloId).Forget();
        // The texts are only rebuilt when one of these four values differs from the last drawing.
        if (_shown == (ComponentOwnerMemberId, _ownerName, Count, Footnote))
            return;
        _shown = (ComponentOwnerMemberId, _ownerName, Count, Footnote);
        _number.Text = $"{Count}";
        _text.Text = $"ownerId: {ComponentOwnerMemberId}\nownerName: {_ownerName}\ncount: {Count}{Footnote}";
    }

    private async Task FetchOwnerNameAsync(string pumloId)
    {
        // Set before the await, or each SyncUpdate until the answer would start another request.
        _ownerPumloId = pumloId;
        _ownerName = "取得中...";
        var nickname = await _usernameManager.FetchNicknameAsync(pumloId, Lifetime);
        // The owner may have changed meanwhile, and a late answer must not overwrite the newer
        // name.
        if (_ownerPumloId == pumloId)
            _ownerName = nickname is null ? "取得失敗" : EmojiTextProcessor.RemoveEmoji(nickname);
    }
}
