namespace Tesmira.Fishing;

public enum MedalType
{
    /// <summary>Medals at hand, from which bets are staked.</summary>
    BringMedal,

    /// <summary>In the bank, which fills by itself.</summary>
    Generator,

    /// <summary>Staked on the current cast.</summary>
    Bet,
}

/// <summary>An amount of medals with a limit. Only the safe operations keep to it.</summary>
public sealed class MedalModel : IDisposable
{
    private readonly ReactiveProperty<long> _saving = new(0, equalityComparer: null);

    /// <summary>Fires at every assignment, even of the same amount.</summary>
    public ReadOnlyReactiveProperty<long> Saving => _saving;
    public long Prev { get; private set; }
    public long SavingLimit { get; private set; } = long.MaxValue;
    public long DifferenceToLimit => SavingLimit - _saving.Value;
    public long DifferenceToPrev => _saving.Value - Prev;

    public void Initialize(long saving)
    {
        Prev = 0;
        _saving.Value = saving;
    }

    public long Set(long setNum)
    {
        Prev = _saving.Value;
        _saving.Value = setNum;
        return setNum;
    }

    public long Add(long addNum)
    {
        Set(_saving.Value + addNum);
        return addNum;
    }

    /// <summary>Returns 0 and changes nothing for an amount outside the limits, unless <paramref name="force"/> clamps it.</summary>
    public long SetSafe(long setNum, bool isNonCalc = false, bool force = false)
    {
        var amount = Math.Clamp(setNum, 0, SavingLimit);
        if (amount != setNum && !force)
            return 0;
        return isNonCalc ? amount : Set(amount);
    }

    public long AddSafe(long addNum)
    {
        SetSafe(_saving.Value + addNum);
        return DifferenceToPrev;
    }

    /// <summary>What lies above the new limit is lost.</summary>
    public long SetLimit(long newLimit)
    {
        if (newLimit < _saving.Value)
            Set(newLimit);
        SavingLimit = newLimit;
        return newLimit;
    }

    public long GetExcess(long addNum) => Math.Max(0, addNum - DifferenceToLimit);

    public bool IsOverflow(long addNum) => GetExcess(addNum) != 0;

    public bool IsShortage(long needSaving) => _saving.Value < needSaving;

    public void Dispose() => _saving.Dispose();
}
