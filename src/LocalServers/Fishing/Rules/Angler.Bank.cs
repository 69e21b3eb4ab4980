using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

// The medal bank. Only the time at which it is full is kept; programs count back from it in the same steps.
internal sealed partial class Angler
{
    public DateTimeOffset BankFullAt { get; set; }

    [JsonIgnore]
    public long BankCapacity => BestLevelRow.Bank;

    [JsonIgnore]
    public long BankIncrease => BankCapacity / Rules.BankSteps;

    [JsonIgnore]
    public long Bank => Math.Max(0, BankCapacity - MissingSteps * BankIncrease);

    [JsonIgnore]
    public TimeSpan BankTimeLeft => BankFullAt > Now ? BankFullAt - Now : TimeSpan.Zero;

    /// <summary>An angler who holds too many medals gets no more from the bank or for invitations.</summary>
    private bool MayReceiveMedals => Medals <= Rules.ReceivableMedals;
    private TimeSpan BankStep => TimeSpan.FromSeconds(Rules.BankStepTime);
    private TimeSpan BankFillTime => BankStep * Rules.BankSteps;
    private long MissingSteps => (long)Math.Ceiling(BankTimeLeft / BankStep);

    /// <summary>Returns how many medals were taken out. The current step of the bank continues.</summary>
    public long EmptyBank()
    {
        if (!MayReceiveMedals)
            return 0;
        var taken = Bank;
        BankFullAt = Now + BankTimeLeft + BankStep * (Rules.BankSteps - MissingSteps);
        Medals += taken;
        return taken;
    }

    /// <summary>Fills the bank at least up to the lifeline if the angler can't afford the least bet.</summary>
    private void KeepBankInBounds()
    {
        var stepsAtLeast = Medals < _tables.LeastBet ? Math.Ceiling((double)Rules.Lifeline / BankIncrease) : 0;
        var latest = Now + BankFillTime - BankStep * stepsAtLeast;
        if (BankFullAt > latest)
            BankFullAt = latest;
    }
}
