using System.Globalization;
using System.Reflection;

namespace Tesmira.LocalServers;

/// <summary>Lines such as "coins 500", which arrange state on the servers for journeys and for developers.</summary>
internal sealed class Commands
{
    private readonly List<(string Word, Delegate Run)> _all = [];

    /// <summary>
    /// The words after the first go to the parameters: numbers, enums and texts, of which the last takes the rest of the line. Those
    /// with a default may be left out. A <see cref="User"/> is not written: it is the user who gives the command. Several commands may share a word.
    /// </summary>
    /// <example><code>commands.Add("coins", (User user, int amount) => …);</code></example>
    public void Add(string word, Delegate run) => _all.Add((word, run));

    /// <summary>Throws a <see cref="RefusedException"/> that says how the line should be written.</summary>
    public async Task RunAsync(string line, User? user)
    {
        var (word, rest) = Cut(line.Trim());
        var candidates = _all.Where(command => command.Word == word).Select(command => command.Run).ToList();
        foreach (var run in candidates)
            if (Read(run.Method.GetParameters(), rest, user) is { } values)
            {
                await (run.Method.Invoke(run.Target, BindingFlags.DoNotWrapExceptions, null, values, null) as Task ?? Task.CompletedTask);
                return;
            }
        throw new RefusedException(
            ErrorCode.NotUnderstood,
            candidates.Count == 0
                ? $"The servers know no \"{word}\", but: {string.Join(", ", _all.Select(command => command.Word).Distinct().Order())}."
                : $"This command is written: {string.Join(" or ", candidates.Select(run => Usage(word, run)))}"
        );
    }

    private static string Usage(string word, Delegate run) =>
        string.Join(' ', run.Method.GetParameters().Where(IsWritten).Select(parameter => parameter.Name!.ToUpperInvariant()).Prepend(word));

    private static bool IsWritten(ParameterInfo parameter) => parameter.ParameterType != typeof(User);

    /// <summary>The values for the parameters, or null when the words do not fit.</summary>
    private static object?[]? Read(ParameterInfo[] parameters, string rest, User? user)
    {
        var values = new object?[parameters.Length];
        foreach (var (i, parameter) in parameters.Index())
        {
            if (!IsWritten(parameter))
            {
                values[i] = user ?? throw new RefusedException(ErrorCode.UserNotFound, "Only a user can give this command.");
                continue;
            }
            // The last parameter takes all that is left, spaces too.
            var (word, left) = i == parameters.Length - 1 ? (rest, "") : Cut(rest);
            rest = left;
            if (word == "" && parameter.HasDefaultValue)
            {
                values[i] = parameter.DefaultValue;
                continue;
            }
            values[i] = word == "" ? null : Parse(word, Nullable.GetUnderlyingType(parameter.ParameterType) ?? parameter.ParameterType);
            if (values[i] is null)
                return null;
        }
        return rest == "" ? values : null;
    }

    private static object? Parse(string word, Type type)
    {
        try
        {
            return type.IsEnum ? Enum.Parse(type, word, ignoreCase: true) : Convert.ChangeType(word, type, CultureInfo.InvariantCulture);
        }
        catch (Exception error) when (error is FormatException or OverflowException or ArgumentException)
        {
            return null;
        }
    }

    private static (string Word, string Remainder) Cut(string text) =>
        text.Split(' ', 2) is [var word, var rest] ? (word, rest.TrimStart()) : (text, "");
}
