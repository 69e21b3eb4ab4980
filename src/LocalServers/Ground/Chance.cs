using System.Security.Cryptography;
using System.Text;

namespace Tesmira.LocalServers;

/// <summary>The servers' only source of random numbers. After "seed 42" the same draws give the same results, whatever other features draw between them.</summary>
internal sealed class Chance(ServerOptions options) : IFeature
{
    private readonly Lock _lock = new();
    private readonly Dictionary<string, int> _draws = [];
    private int _seed = options.Seed ?? RandomNumberGenerator.GetInt32(int.MaxValue);

    public void Map(Routes routes) => routes.Commands.Add("seed", Reseed);

    /// <summary>Returns a new generator, for one draw or one match.</summary>
    /// <param name="purpose">Such as "gacha".</param>
    public Random Next(string purpose)
    {
        lock (_lock)
        {
            var draw = _draws.GetValueOrDefault(purpose) + 1;
            _draws[purpose] = draw;
            return new Random(BitConverter.ToInt32(SHA256.HashData(Encoding.UTF8.GetBytes($"{_seed} {purpose} {draw}"))));
        }
    }

    private void Reseed(int seed)
    {
        lock (_lock)
        {
            _seed = seed;
            _draws.Clear();
        }
    }
}
