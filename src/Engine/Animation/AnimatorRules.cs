/*
 * Turns the XML of an animator controller into plain records. Parameters are read first, then the
 * states of a layer, then its transitions, because the later steps store indices of what the
 * earlier ones found. A name that leads nowhere therefore throws here, not during play.
 * AnimatorParameters keeps the live values in an array with the order of Parameters, and the
 * conditions look into that array by index.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Engine;

/// <summary>What a controller file says, as plain data.</summary>
internal sealed record AnimatorRules(IReadOnlyList<AnimatorParameter> Parameters, IReadOnlyList<AnimatorLayer> Layers)
{
    public static AnimatorRules Read(XElement controller)
    {
        // Any child that is not a layer or a clip counts as a parameter, with the element's name
        // as its kind, so a misspelt element fails in AnimatorParameter.Read.
        var parameters = controller
            .Elements()
            .Where(element => element.Name != "Layer" && element.Name != nameof(AnimationClip))
            .Select(AnimatorParameter.Read);
        // These rules have no layers yet; they exist so that the layers can look up parameters
        // while they are read. The final copy shares the same parameter list, which keeps the
        // indices valid.
        var rules = new AnimatorRules([.. parameters], []);
        return rules with { Layers = [.. controller.Elements("Layer").Select(layer => AnimatorLayer.Read(layer, rules))] };
    }

    public int IndexOf(NameHash parameter)
    {
        // If two parameters share a name, the first is found.
        for (var i = 0; i < Parameters.Count; i++)
            if (Parameters[i].Hash == parameter)
                return i;
        return -1;
    }

    /// <summary>The index of a parameter that the file names.</summary>
    public int Require(string parameter) =>
        IndexOf(parameter) is >= 0 and var index ? index : throw new FormatException($"The controller has no parameter '{parameter}'.");
}

/// <summary>
/// Files use these names as element names, with the same case, so renaming one changes which files
/// can be read.
/// </summary>
internal enum ParameterKind
{
    Int,
    Float,
    Bool,

    /// <summary>A bool that is reset by the transition which it starts.</summary>
    Trigger,
}

/// <summary>
/// Value is only the starting value; AnimatorParameters copies it and changes its copy.
/// </summary>
internal sealed record AnimatorParameter(string Name, NameHash Hash, ParameterKind Kind, float Value)
{
    public static AnimatorParameter Read(XElement element)
    {
        var name = element.Require("name");
        if (!Enum.TryParse<ParameterKind>(element.Name.LocalName, out var kind))
            throw new FormatException($"'{element.Name}' is not a kind of parameter.");
        // Bools become 0 or 1 because conditions compare numbers. Other text must be a number with
        // a point, whatever the system's culture; "True" with a capital throws.
        var value = element.Attribute("value")?.Value switch
        {
            null or "false" => 0,
            "true" => 1,
            var text => float.Parse(text, CultureInfo.InvariantCulture),
        };
        return new AnimatorParameter(name, name, kind, value);
    }
}

/// <param name="Regions">One bit for each <see cref="BodyRegion"/>; all when the file names none.</param>
internal sealed record AnimatorLayer(
    string Name,
    float Weight,
    uint Regions,
    IReadOnlyList<AnimatorStateRule> States,
    IReadOnlyList<AnimatorTransition> Transitions
)
{
    public static AnimatorLayer Read(XElement element, AnimatorRules rules)
    {
        var name = element.Require("name");
        AnimatorStateRule[] states = [.. element.Elements("State").Select(state => AnimatorStateRule.Read(state, name, rules))];
        // AnimatorMachine.Restart plays the first state of each layer, so a layer must have one.
        if (states.Length == 0)
            throw new FormatException($"The layer '{name}' has no state.");
        // Each name sets the bit of its number: "Head LeftArm" gives 1 << 2 | 1 << 5, which is 36.
        // An unknown name throws in Enum.Parse.
        var regions = (element.Attribute("mask")?.Value ?? "")
            .Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(Enum.Parse<BodyRegion>)
            .ToArray();
        return new AnimatorLayer(
            name,
            element.Number("weight", 1),
            regions.Length == 0 ? uint.MaxValue : regions.Aggregate(0u, (set, region) => set | 1u << (int)region),
            states,
            [.. element.Elements("Transition").Select(transition => AnimatorTransition.Read(transition, states, rules))]
        );
    }
}

/// <param name="Clip">The name under which an override replaces the clip.</param>
/// <param name="SpeedParameter">Index of the parameter that multiplies the speed, or -1.</param>
internal sealed record AnimatorStateRule(NameHash Name, NameHash Path, string Clip, float Speed, int SpeedParameter)
{
    public static AnimatorStateRule Read(XElement element, string layer, AnimatorRules rules)
    {
        var name = element.Require("name");
        var speed = element.Attribute("speed")?.Value ?? "1";
        // The attribute holds a number or the name of a parameter. "1.5" gives the factor 1.5 and
        // index -1; "Pace" gives the factor 1 and the index of Pace, or throws if there is no such
        // parameter.
        var isNumber = float.TryParse(speed, CultureInfo.InvariantCulture, out var factor);
        // The path contains the layer, so states of the same name in two layers stay distinct.
        return new AnimatorStateRule(
            name,
            $"{layer}.{name}",
            ClipFile.NameOf(element.Attribute("clip")?.Value ?? ""),
            isNumber ? factor : 1,
            isNumber ? -1 : rules.Require(speed)
        );
    }
}

/// <param name="From">Index of the state that it leaves; -1 for every state but the one it leads to.</param>
/// <param name="After">The minimum time in the state, where 1 is the end of its clip.</param>
internal sealed record AnimatorTransition(int From, int To, float After, float Seconds, IReadOnlyList<AnimatorCondition> Conditions)
{
    public static AnimatorTransition Read(XElement element, IReadOnlyList<AnimatorStateRule> states, AnimatorRules rules)
    {
        var from = element.Attribute("from")?.Value;
        // "Open, Speed > 0.5" gives two conditions. Without "when" the list is empty, and
        // AnimatorParameters.Take then returns true at once.
        var conditions = (element.Attribute("when")?.Value ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries);
        // Without "after" the minimum is negative infinity, which no time in the state can fall
        // short of.
        return new AnimatorTransition(
            from == null ? -1 : IndexOf(from),
            IndexOf(element.Require("to")),
            element.Number("after", float.NegativeInfinity),
            element.Number("seconds", 0),
            [.. conditions.Select(condition => AnimatorCondition.Read(condition, rules))]
        );

        // Searches only the states of the transition's own layer, so a transition cannot lead into
        // another one.
        int IndexOf(string name)
        {
            for (var i = 0; i < states.Count; i++)
                if (states[i].Name == name)
                    return i;
            throw new FormatException($"A transition names the state '{name}', which its layer does not have.");
        }
    }
}

/// <summary>"Open", "!Open", "UpperBody = 1", "Speed &gt; 0.5"; "!=" and "&lt;" work too.</summary>
internal sealed partial record AnimatorCondition(int Parameter, char Relation, float Value)
{
    public static AnimatorCondition Read(string text, AnimatorRules rules)
    {
        var parts = Form().Match(text);
        if (!parts.Success)
            throw new FormatException($"'{text.Trim()}' is not a condition.");
        var parameter = rules.Require(parts.Groups["name"].Value);
        // The first character is enough to tell the relations apart, as "!=" becomes '!'. Without
        // a relation the value is compared with 0: "Open" becomes "not equal to 0" and "!Open"
        // becomes "equal to 0".
        return parts.Groups["relation"] is { Success: true } relation
            ? new AnimatorCondition(parameter, relation.Value[0], float.Parse(parts.Groups["value"].Value, CultureInfo.InvariantCulture))
            : new AnimatorCondition(parameter, parts.Groups["not"].Length > 0 ? '=' : '!', 0);
    }

    /// <summary>
    /// Values must have the order of the rules' parameters. Equality is exact, which suits whole
    /// numbers and bools; a computed fraction may miss its value narrowly.
    /// </summary>
    public bool Holds(ReadOnlySpan<float> values) =>
        Relation switch
        {
            '=' => values[Parameter] == Value,
            '!' => values[Parameter] != Value,
            '<' => values[Parameter] < Value,
            _ => values[Parameter] > Value,
        };

    /// <summary>
    /// Names cannot contain spaces or relation signs, so "Speed&gt;0.5" splits without spaces. The
    /// value may be any text here; float.Parse refuses what is not a number.
    /// </summary>
    [GeneratedRegex(@"^\s*(?<not>!?)\s*(?<name>[^\s!=<>]+)\s*((?<relation>!=|=|<|>)\s*(?<value>\S+))?\s*$")]
    private static partial Regex Form();
}
