namespace Tesmira.Features;

/// <summary>A ring of choices, clockwise, each in a sector of the same size.</summary>
public sealed class AvatarEmoteCircleItemContainer : Component
{
    [Authored("Item")]
    private readonly List<AvatarEmoteCircleItem> _items = [];

    /// <summary>Where the first sector begins, in degrees from straight up.</summary>
    [Authored]
    private readonly float _startAngle = 0;

    private IEnumerable<AvatarEmoteCircleItem> Emotes => _items.Where(static item => item.ItemType == AvatarEmoteCircleItemType.Emote);

    /// <summary>Null for an index that chooses nothing.</summary>
    public AvatarEmoteCircleItemType? TypeAt(int selectIndex) => _items.ElementAtOrDefault(selectIndex)?.ItemType;

    public bool ShouldExecuteEmote(int selectIndex) => TypeAt(selectIndex) == AvatarEmoteCircleItemType.Emote;

    public int GetSlotIndexBySelectIndex(int selectIndex) => _items.ElementAtOrDefault(selectIndex)?.SlotIndex ?? 0;

    public int GetSelectIndexByAngle(float angle) => (int)((angle - _startAngle + 360) / 360 * _items.Count) % _items.Count;

    public void SelectItem(int index)
    {
        for (var i = 0; i < _items.Count; i++)
            _items[i].SetSelected(i == index);
    }

    public void SetClosetIconBySlotIndex(int slotIndex, Sprite? sprite)
    {
        foreach (var item in Emotes.Where(item => item.SlotIndex == slotIndex))
            item.SetClosetIcon(sprite);
    }

    public void SetHandTrackingText(string text) =>
        _items.Find(static item => item.ItemType == AvatarEmoteCircleItemType.HandTracking)?.SetText(text);

    /// <summary>Makes one item pulse: the one to which the hand in the tutorial slides.</summary>
    public void SetTutorialMode(bool isOn) => _items.ElementAtOrDefault(1)?.SetTutorialMode(isOn);
}
