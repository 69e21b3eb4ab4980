namespace Tesmira.LocalServers;

/// <summary>A player in a battle: the strengths they brought, and their score. Programs use the same formulas for damage and cool-downs.</summary>
internal sealed class Fighter(BattleStatus status, int casts)
{
    /// <summary>Seconds by which an attack may come too early: the network may deliver several at once.</summary>
    private const double CoolDownTolerance = 1;
    private double _coolDownEnd;

    /// <summary>STR, DEX, AGI and LUC.</summary>
    public int[] Strengths { get; } = [.. status.Strengths];
    public string Attribute { get; } = status.Attribute;
    public int MaxCasts { get; } = casts;
    public int CastsLeft { get; private set; } = casts;

    /// <summary>A cast is good for one fight.</summary>
    public bool HasCast { get; set; }
    public bool HasJoined { get; set; }
    public long Score { get; set; }
    public List<FishRow> Landed { get; } = [];
    public int Catches { get; set; }
    public int Bosses { get; set; }
    public int GaugePoints { get; set; }

    /// <summary>Seconds between two attacks.</summary>
    private double CoolDown => 0.00008 * Strengths[2] * Strengths[2] - 0.0155 * Strengths[2] + 1.01;

    /// <summary>A crew has about the same number of casts in all, however many players it has.</summary>
    public static int CastsFor(int players) => ((int[])[35, 18, 13, 10])[Math.Clamp(players, 1, 4) - 1];

    public bool TryCast()
    {
        HasCast = CastsLeft > 0;
        if (HasCast)
            CastsLeft--;
        return HasCast;
    }

    /// <summary>Returns how much of the claimed damage is accepted: at most what these strengths allow, and none during the cool-down.</summary>
    public long Attack(long claimed, string fishAttribute, bool isBoss, double now)
    {
        if (claimed <= 0 || now < _coolDownEnd - CoolDownTolerance)
            return 0;
        _coolDownEnd = Math.Max(now, _coolDownEnd) + CoolDown;
        var strength = isBoss ? 1.2 * Strengths[0] + Curve(Strengths[1]) : Curve(Strengths[0]);
        return Math.Min(claimed, (long)Math.Ceiling((Attribute == fishAttribute ? 2 : 1) * strength));

        static double Curve(int points) => 6.0098 * points - 0.0195 * points * points + 94.01;
    }
}
