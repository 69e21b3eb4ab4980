namespace Tesmira.Features;

/// <summary>A draw that may have been paid for, and whose prizes the user may not have seen.</summary>
public sealed record DrawReceipt(
    string RequestId,
    bool IsFurniture,
    long GachaId,
    int ConsumeType,
    int TicketTypeId,
    int Times,
    DateTime RequestedAt
);

/// <summary>
/// Draws of every kind of gacha. A receipt is stored before the request and kept until the prizes were seen, so whatever cuts a
/// draw short, the next opening shows it.
/// </summary>
public sealed class PaidDraws(
    GachaRepository repository,
    Preference preference,
    AppDataHolder appDataHolder,
    AppLifecycleService lifecycle,
    LoadingCover loadingCover
)
{
    /// <summary>A request that the servers do not know after this time never reached them.</summary>
    private static readonly TimeSpan DeliveryTimeout = TimeSpan.FromMinutes(10);

    private readonly AsyncLock _waiting = new();
    private readonly StaleReadGuard _ticketChanges = new();

    /// <summary>The request ids of draws that wait for their response or are being revealed.</summary>
    private readonly HashSet<string> _underWay = [];

    public bool IsAnyUnderWay => _underWay.Count > 0;

    /// <summary>Whether the user waits for the response to a draw.</summary>
    public bool IsAwaited => _waiting.IsTaken;

    /// <summary>Whether the user has already drawn again during a reveal.</summary>
    public bool IsNextUnderWay => _underWay.Count > 1;

    /// <summary>Whether the gacha that the user has opened last is one for furniture.</summary>
    public bool IsFurnitureOpen { get; set; }

    private string Prefix => $"{PreferenceKey.DrawReceiptsPrefix}{appDataHolder.PumloId}/";

    private List<DrawReceipt> Receipts =>
        [.. preference.FindKeys(Prefix).Select(preference.GetJson<DrawReceipt>).OfType<DrawReceipt>().OrderBy(static receipt => receipt.RequestedAt)];

    public static DrawReceipt NewReceipt(bool isFurniture, long gachaId, int consumeType, long ticketTypeId, long times) =>
        new($"{Guid.NewGuid():N}", isFurniture, gachaId, consumeType, (int)ticketTypeId, (int)times, DateTime.UtcNow);

    /// <summary>The user's tickets, without those that a draw has taken meanwhile.</summary>
    public Task<APIResponse<IReadOnlyList<GachaTicket>>> ReadTicketsAsync(CancellationToken cancellationToken) =>
        _ticketChanges.ReadAsync(repository.GetUserGachaTicketAsync, cancellationToken);

    /// <summary>Draws, unless the user is still waiting for another draw. The back key ends the waiting, but not the draw.</summary>
    public Task DrawAsync<TDrawn>(DrawReceipt receipt, Func<Task<APIResponse<TDrawn>>> draw, Action<APIResponse<TDrawn>> onAnswer)
    {
        return _waiting.TryRunAsync(
            _ => loadingCover.ShowWhileAsync(cancel => DrawAsync().WaitAsync(cancel), CancellationToken.None),
            CancellationToken.None
        );

        async Task<bool> DrawAsync()
        {
            // Each has a key of its own: a second program of the same user may draw at the same time.
            preference.SetJson(Prefix + receipt.RequestId, receipt);
            preference.SyncSave();
            APIResponse<TDrawn> response;
            using (HoldUnderWay(receipt.RequestId))
                response = await _ticketChanges.ChangeAsync(_ => draw(), CancellationToken.None);
            if (!response.Ok && IsRefused(response.Error))
                MarkSeen(receipt.RequestId);
            onAnswer(response);
            return response.Ok;
        }
    }

    /// <summary>Requests each draw that was not shown, until the servers answer or the view closes.</summary>
    public async Task FindMissingAsync<TDrawn>(bool isFurniture, Action<DrawReceipt, TDrawn> onFound)
        where TDrawn : class, Google.Protobuf.IMessage, new()
    {
        var closing = lifecycle.GetCancellationTokenOnClosing();
        foreach (var receipt in Receipts.Where(receipt => receipt.IsFurniture == isFurniture && IsMissing(receipt.RequestId)))
        {
            APIResponse<TDrawn> response;
            using (HoldUnderWay(receipt.RequestId))
                response = await NetworkUtil.RepeatUntilAsync(
                    static response => response.Ok || IsRefused(response.Error),
                    () => repository.GetLostDrawAsync<TDrawn>(receipt.RequestId, closing),
                    closing
                );
            if (response.Ok)
                onFound(receipt, response.Result);
            else if (DateTime.UtcNow > receipt.RequestedAt + DeliveryTimeout)
                MarkSeen(receipt.RequestId);
        }
    }

    /// <summary>Until the result is disposed, this draw doesn't count as missing.</summary>
    public IDisposable HoldUnderWay(string requestId)
    {
        _underWay.Add(requestId);
        return Disposable.Create(() => _underWay.Remove(requestId));
    }

    public void MarkSeen(string requestId)
    {
        preference.DeleteKey(Prefix + requestId);
        preference.SyncSave();
    }

    /// <summary>Checked again for each draw, since it may have been seen during the request for another one.</summary>
    private bool IsMissing(string requestId) => !_underWay.Contains(requestId) && preference.HasKey(Prefix + requestId);

    /// <summary>The servers have answered that they did not draw.</summary>
    private static bool IsRefused(PumloError error) => error.HttpStatusCode is >= 400 and < 500;
}
