using System.Collections.Concurrent;

namespace Tesmira.LocalServers;

/// <summary>Everybody's <see cref="Angler"/>, wherever they are kept.</summary>
internal abstract class Anglers(FishingTables tables, TimeProvider clock)
{
    /// <summary>Never stored, so that a fight costs nothing if the servers stop before its end.</summary>
    private readonly ConcurrentDictionary<string, long> _stakes = [];

    /// <summary>For reading only. A user who has never played is returned as a beginner.</summary>
    public Angler Read(string user)
    {
        var angler = Load(user) ?? new Angler { Id = user };
        angler.Staked = _stakes.GetValueOrDefault(user);
        return angler.BringUpToDate(tables, clock.GetUtcNow());
    }

    /// <summary>Changes all the anglers that <paramref name="change"/> asks for by their ids, or none if it throws.</summary>
    public T Change<T>(Func<Func<string, Angler>, T> change) =>
        Atomically(() =>
        {
            var touched = new Dictionary<string, Angler>();
            var result = change(user => touched.TryGetValue(user, out var known) ? known : touched[user] = Read(user));
            foreach (var angler in touched.Values)
                Save(angler);
            return result;
        });

    public T Change<T>(string user, Func<Angler, T> change) => Change(anglerOf => change(anglerOf(user)));

    /// <summary>Keeps the medals from being spent on anything else, until <see cref="Release"/>.</summary>
    public bool TryStake(string user, long medals) =>
        Atomically(() =>
        {
            if (!Read(user).CanPay(medals))
                return false;
            _stakes.AddOrUpdate(user, medals, (_, staked) => staked + medals);
            return true;
        });

    public void Release(string user, long medals) => _stakes.AddOrUpdate(user, 0, (_, staked) => staked - medals);

    /// <summary>Makes the user a beginner again, unless they have medals at stake.</summary>
    public bool TryReset(string user) =>
        Atomically(() =>
        {
            if (_stakes.GetValueOrDefault(user) > 0)
                return false;
            Save(new Angler { Id = user }.BringUpToDate(tables, clock.GetUtcNow()));
            return true;
        });

    protected abstract Angler? Load(string user);

    protected abstract void Save(Angler angler);

    protected abstract T Atomically<T>(Func<T> work);
}
