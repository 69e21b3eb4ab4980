namespace Tesmira.MiniGames;

public static class Lottery
{
    /// <summary>Draws again while the entry is unwanted; the last draw counts even if it is unwanted.</summary>
    public static T Draw<T>(this IReadOnlyList<T> list, Func<T, bool>? isUnwanted = null, int maxDraws = 2)
    {
        var entry = list[App.Random.Range(0, list.Count)];
        return maxDraws > 1 && isUnwanted?.Invoke(entry) == true ? list.Draw(isUnwanted, maxDraws - 1) : entry;
    }

    /// <summary>Returns the list, or throws if it is empty, because a game cannot start without entries.</summary>
    public static T[] Filled<T>(this T[]? list, string name) =>
        list is { Length: > 0 } ? list : throw new InvalidDataException($"The list '{name}' is empty.");
}
