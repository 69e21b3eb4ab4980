namespace Tesmira.Features;

/// <summary>One kind of gift in a line of the chat: its icon, and how many were sent.</summary>
public sealed class ChatCellGift : Component
{
    [Authored]
    private readonly Element _picture;

    [Authored]
    private readonly LabelElement _count;

    private int _total;

    public int GiftId { get; private set; }

    public void Add(ChatGiftDetail gift, NetworkImageCacheService images)
    {
        if (GiftId == 0)
            ShowIconAsync(gift.GiftIconUrl, images).Forget();
        GiftId = gift.Id;
        _total += gift.Amount;
        _count.Text = _total > 1 ? $"×{_total}" : "";
    }

    private async Task ShowIconAsync(string url, NetworkImageCacheService images)
    {
        if (url != "" && await images.GetCacheAsync(url, Lifetime) is { } icon)
            _picture.Style.BackgroundImage = icon;
    }
}
