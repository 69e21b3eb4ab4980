/*
 * Runs one line of a journey by calling the static method whose StepAttribute carries the line's
 * first word. The steps are gathered by reflection over this assembly on first use and then kept.
 * RunAsync lets each step with that word try to read the rest of the line, and awaits the first
 * one that succeeds. Reading has no side effects, so a failed try leaves nothing behind.
 */
using System.Globalization;
using System.Reflection;

namespace Tesmira.Desktop;

/// <summary>A step of journeys: the word that its lines begin with, and the method that runs them.</summary>
internal sealed class Step
{
    private static readonly Lazy<Step[]> All = new(() => [.. Find()]);

    private readonly string _word;
    private readonly MethodInfo _method;
    private readonly ParameterInfo[] _parameters;

    private Step(string word, MethodInfo method)
    {
        _word = word;
        _method = method;
        _parameters = method.GetParameters();
    }

    /// <summary>How it is written, such as "tap NAME".</summary>
    private string Form => string.Join(' ', _parameters.Where(IsWritten).Select(parameter => parameter.Name!.ToUpperInvariant()).Prepend(_word));

    /// <summary>Does what the line says; throws when no step reads it.</summary>
    public static async Task RunAsync(Journey journey, string line)
    {
        var word = line.Split(' ')[0];
        var rest = line[word.Length..].Trim();
        // A lone text parameter accepts any words, so longer forms must try first: "tap 3 4"
        // becomes two numbers, while "tap Start" fails as a number and falls through to the name.
        Step[] steps = [.. All.Value.Where(step => step._word == word).OrderByDescending(step => step._parameters.Count(IsWritten))];
        if (steps.Length == 0)
            throw new FormatException($"Unknown step. There are: {string.Join(", ", All.Value.Select(step => step._word).Distinct().Order())}");
        foreach (var step in steps)
            if (step.Read(journey, rest) is { } values)
            {
                // A step's own exception arrives unwrapped. A void step returns null here and
                // counts as finished.
                await (step._method.Invoke(null, BindingFlags.DoNotWrapExceptions, null, values, null) as Task ?? Task.CompletedTask);
                return;
            }
        throw new FormatException($"This step is written: {string.Join(" or ", steps.Select(step => step.Form))}");
    }

    private static IEnumerable<Step> Find() =>
        from type in typeof(Step).Assembly.GetTypes()
        from method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
        let attribute = method.GetCustomAttribute<StepAttribute>()
        where attribute != null
        select new Step(attribute.Word, method);

    private static bool IsWritten(ParameterInfo parameter) => parameter.ParameterType != typeof(Journey);

    /// <summary>The values for the method, or null when the words do not fit.</summary>
    private object[]? Read(Journey journey, string rest)
    {
        var values = new object[_parameters.Length];
        for (var i = 0; i < values.Length; i++)
        {
            if (!IsWritten(_parameters[i]))
            {
                values[i] = journey;
                continue;
            }
            // Only the last parameter keeps its spaces, so a Journey parameter placed last would
            // limit the text before it to one word.
            var argument = i == values.Length - 1 ? rest : rest.Split(' ')[0];
            rest = rest[argument.Length..].TrimStart();
            if (argument.Length == 0)
                return null;
            // Numbers pass through float, so whole numbers above 16,777,216 may lose digits, and
            // "2.5" for an int becomes 2.
            if (_parameters[i].ParameterType == typeof(string))
                values[i] = argument;
            else if (float.TryParse(argument, CultureInfo.InvariantCulture, out var number))
                values[i] = Convert.ChangeType(number, _parameters[i].ParameterType, CultureInfo.InvariantCulture);
            else
                return null;
        }
        // Leftover words reject the line, as in "let-go now", where the method takes none.
        return rest.Length == 0 ? values : null;
    }
}
