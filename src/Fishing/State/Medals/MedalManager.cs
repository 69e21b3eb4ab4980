namespace Tesmira.Fishing;

/// <summary>
/// The user's medals at hand, in the bank and at stake. The server's values overwrite them; the calculations here only keep the display right in
/// between. Viewers see the owner's.
/// </summary>
public sealed class MedalManager(VodoAPIAdapter apiAdapter, PlayerManager playerManager) : IDisposable
{
    private readonly MedalModel[] _medalModels = [new(), new(), new()];
    private readonly StaleReadGuard _changes = new();
    private readonly Subject<Unit> _applied = new();
    private MedalQuickViewPhaseHistory _history;
    private SynchronizedValue<long>? _shared;
    private IDisposable? _sharing;
    private CancellationToken _token;

    /// <summary>Which of the quick ways to more medals were offered in this phase.</summary>
    public enum MedalQuickViewPhaseHistory
    {
        None,
        OpenedCharge,
        Charged,
        OpenedPurchase,
    }

    public bool IsInitialized { get; private set; }

    /// <summary>Fires when all of the user's medals have been replaced by the server's numbers.</summary>
    public Observable<Unit> OnApplied => _applied;
    public ReadOnlyReactiveProperty<long> CurrentBringMedal => playerManager.IsPlayer ? Bring.Saving : BringMedalOfHost;
    public ReadOnlyReactiveProperty<long> BringMedalOfHost => Shared.GetReactivePropertyOfHost();

    /// <summary>Seconds between two steps of the bank.</summary>
    public int GeneratorInterval { get; private set; }
    public double GeneratorIncrease { get; private set; }
    public DateTime GeneratorFullChargeUnixTime { get; private set; }
    public long GeneratorFullChargeMedals => Bank.SavingLimit;

    /// <summary>A user who holds more than this gets nothing from the bank.</summary>
    public long ReceivableMedalLimit { get; private set; } = long.MaxValue;
    public bool IsReceivableMedal => Bring.Saving.CurrentValue <= ReceivableMedalLimit;
    public bool CanRefundBetMedal => Stake.Saving.CurrentValue > 0;
    public bool CanOpenQuickChargeView => Bank.Saving.CurrentValue >= 1 && _history == MedalQuickViewPhaseHistory.None && IsReceivableMedal;
    public bool CanOpenQuickPurchaseView => _history is MedalQuickViewPhaseHistory.None or MedalQuickViewPhaseHistory.Charged;

    public static DateTime DateTimeNow => GameClock.Now;

    private MedalModel Bring => GetModel(MedalType.BringMedal);
    private MedalModel Bank => GetModel(MedalType.Generator);
    private MedalModel Stake => GetModel(MedalType.Bet);
    private SynchronizedValue<long> Shared => _shared ??= new("MedalManager_BringMedal", isRemained: true, allowViewerSending: false, 0);

    public async Task Initialize(CancellationToken token)
    {
        _token = token;
        if (playerManager.IsPlayer)
        {
            _sharing = Bring.Saving.DistinctUntilChanged().Subscribe(Shared.SetValue);
            Apply(await apiAdapter.GetUserData(token));
        }
        IsInitialized = true;
    }

    public void InitializeForFishing() => Stake.Set(0);

    public MedalModel GetModel(MedalType type) => _medalModels[(int)type];

    /// <summary>Loads the user's medals from the server, and retries until it responds. An open bet stays.</summary>
    /// <returns>Null for a viewer.</returns>
    public async Task<GetUserResponse?> UpdateMedals()
    {
        if (!playerManager.IsPlayer)
            return null;
        // The caller often knows of a change on the server, so the response to an earlier request must not have the last word.
        _changes.MarkChanged();
        var user = await _changes.ReadAsync(apiAdapter.Quietly.GetUserData, _token);
        Apply(user);
        return user;
    }

    /// <summary>Takes over the balance from a response. It includes the stake, which the server only deducts when the fight ends.</summary>
    public void SetBalance(long medals)
    {
        _changes.MarkChanged();
        Bring.Set(medals - Stake.Saving.CurrentValue);
    }

    /// <summary>Adds what the server has given without telling the new balance.</summary>
    public void Receive(long medals)
    {
        _changes.MarkChanged();
        Bring.Add(medals);
    }

    /// <summary>Works out from the clock what the bank holds.</summary>
    public void QuickUpdateMedals()
    {
        var remaining = (GeneratorFullChargeUnixTime - DateTimeNow).TotalSeconds;
        if (remaining < 0)
            Bank.Set(Bank.SavingLimit);
        else if (GeneratorInterval > 0)
            Bank.Set((long)Math.Max(Bank.SavingLimit - Math.Ceiling(remaining / GeneratorInterval) * GeneratorIncrease, 0));
    }

    public Task<UserGeneratorReceiveResponse> MoveMedalFromGeneratorToBringMedal() => Withdraw(apiAdapter, _token);

    /// <summary>For a withdrawal that the user hasn't asked for: if it fails, they aren't asked whether to retry.</summary>
    public Task<UserGeneratorReceiveResponse> WithdrawQuietly(CancellationToken cancel) => Withdraw(apiAdapter.Quietly, cancel);

    public long GetDifferenceToPrevSafe(MedalType type) => GetModel(type).DifferenceToPrev;

    public long GetDifferenceToLimitSafe(MedalType type) => GetModel(type).DifferenceToLimit;

    public bool IsOverflowSafe(MedalType type, long addNum) => GetModel(type).IsOverflow(addNum);

    public long GetOverflowSafe(MedalType type, long addNum) => GetModel(type).GetExcess(addNum);

    public bool IsShortageSafe(MedalType type, long needNum) => GetModel(type).IsShortage(needNum);

    public long SetSafe(MedalType to, long num) => GetModel(to).SetSafe(num);

    public long AddSafe(MedalType to, long num) => GetModel(to).AddSafe(num);

    /// <summary>Moves all of the amount or nothing; a negative one goes the other way.</summary>
    public long MoveSafe(MedalType from, MedalType to, long num, bool all = false, bool calcSkip = false)
    {
        var source = GetModel(from);
        var target = GetModel(to);
        if (all)
            num = source.Saving.CurrentValue;
        if (num < 0 && !all)
            return MoveSafe(to, from, -num, all: false, calcSkip);
        if (from == to || source.IsShortage(num) || target.IsOverflow(num))
            return 0;
        return calcSkip ? num : target.Add(-source.Add(-num));
    }

    /// <summary>Moves what fits; the rest stays, or is dropped.</summary>
    public long MoveAllSafe(MedalType from, MedalType to, bool setZeroWhenOverflow)
    {
        if (from == to)
            return 0;
        var source = GetModel(from);
        var target = GetModel(to);
        var moved = Math.Min(source.Saving.CurrentValue, target.DifferenceToLimit);
        source.SetSafe(setZeroWhenOverflow ? 0 : source.Saving.CurrentValue - moved);
        target.AddSafe(moved);
        return moved;
    }

    public bool CanBetMedal(long betNum) => !CanRefundBetMedal && betNum >= 0 && !Bring.IsShortage(betNum);

    public bool BetMedal(long betNum)
    {
        if (!CanBetMedal(betNum))
            return false;
        MoveSafe(MedalType.BringMedal, MedalType.Bet, betNum);
        return true;
    }

    public bool RefundBetMedal()
    {
        if (!CanRefundBetMedal)
            return false;
        MoveAllSafe(MedalType.Bet, MedalType.BringMedal, setZeroWhenOverflow: true);
        return true;
    }

    /// <summary>The stake is lost.</summary>
    public void ReleaseBetMedal()
    {
        _changes.MarkChanged();
        Stake.Set(0);
    }

    public void SetResultForFishing(long latestMedalNum)
    {
        Stake.Set(0);
        SetBalance(latestMedalNum);
    }

    public void ResetMedalQuickViewPhaseHistory() => _history = MedalQuickViewPhaseHistory.None;

    public void OpenedMedalQuickChargeView() => _history = MedalQuickViewPhaseHistory.OpenedCharge;

    public void ChargedMedalFromGenerator() => _history = MedalQuickViewPhaseHistory.Charged;

    public void OpenedMedalQuickPurchaseView() => _history = MedalQuickViewPhaseHistory.OpenedPurchase;

    public void Dispose() => _sharing?.Dispose();

    internal void Apply(GetUserResponse user)
    {
        Take(Bank, user.Generator, user.MaxGeneratorNum);
        Take(Bring, user.Medal - Stake.Saving.CurrentValue, user.MaxMedalNum);
        Stake.SetLimit(user.MaxMedalNum);
        // A whole number of equal steps fills the bank exactly.
        var steps = user.GeneratorIncrease > 0 ? Math.Max(1, user.MaxGeneratorNum / user.GeneratorIncrease) : 1;
        GeneratorInterval = user.GeneratorTimeSpacing;
        GeneratorIncrease = (double)user.MaxGeneratorNum / steps;
        GeneratorFullChargeUnixTime = DateTimeNow.AddMilliseconds(user.GeneratorMaxRemainTime);
        ReceivableMedalLimit = user.ReceivableMedalNum;
        _applied.OnNext(default);

        static void Take(MedalModel model, long amount, long limit)
        {
            model.SetLimit(limit);
            model.Set(amount);
        }
    }

    private async Task<UserGeneratorReceiveResponse> Withdraw(VodoAPIAdapter api, CancellationToken cancel)
    {
        var response = await _changes.ChangeAsync(api.PostUserGeneratorReceive, cancel);
        Bank.Set(0);
        SetBalance(response.Medal);
        GeneratorFullChargeUnixTime = DateTimeNow.AddMilliseconds(response.GeneratorMaxRemainTime);
        return response;
    }
}
