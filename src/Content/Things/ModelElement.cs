/*
 * Wraps an XML element and turns its attributes into checked words, numbers, sizes, counts and
 * choices, or into a fault tied to that element. The typed readers build on one another: Size goes
 * through Sizes and Numbers to Words and Text, which notes the name in _read. Callers ask for
 * everything the element may have and then call CheckAllRead, which compares the attributes with
 * those notes. The notes belong to one wrapper, so reading and checking must go through the same
 * instance.
 */
using System.Globalization;
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>An element of a model or photo file. It remembers which attributes were read, so that a misspelt one is a fault.</summary>
internal sealed class ModelElement(XElement element)
{
    private readonly HashSet<string> _read = [];

    public XElement Xml => element;
    public string Kind => element.Name.LocalName;
    /// <summary>
    /// Each enumeration makes new wrappers, so what was read through an earlier child object is
    /// unknown to a later one.
    /// </summary>
    public IEnumerable<ModelElement> Children => element.Elements().Select(child => new ModelElement(child));

    public string? Text(string name)
    {
        _read.Add(name);
        return element.Attribute(name)?.Value;
    }

    public string Required(string name) => Text(name) ?? throw Fault($"{Kind} needs \"{name}\".");

    /// <summary>
    /// An absent and a blank attribute both give an empty array, which makes the numeric readers
    /// use their fallback.
    /// </summary>
    public string[] Words(string name) => Text(name)?.Split([' ', ','], StringSplitOptions.RemoveEmptyEntries) ?? [];

    public float[] Numbers(string name) =>
        Array.ConvertAll(
            Words(name),
            word =>
                float.TryParse(word, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number)
                    ? number
                    : throw Fault($"\"{word}\" in \"{name}\" is no number.")
        );

    /// <summary>Exactly <paramref name="count"/> numbers, or one that stands for all; without a fallback they are required.</summary>
    public float[] Numbers(string name, int count, float? fallback) =>
        Numbers(name) switch
        {
            [] => [.. Enumerable.Repeat(fallback ?? throw Fault($"{Kind} needs \"{name}\"."), count)],
            [var one] => [.. Enumerable.Repeat(one, count)],
            var all => all.Length == count ? all : throw Fault($"\"{name}\" takes {count} {(count == 1 ? "number" : "numbers")}, not {all.Length}."),
        };

    public float Number(string name, float? fallback = null) => Numbers(name, 1, fallback)[0];

    public Vector3 Vector(string name, float? fallback = 0) => new(Numbers(name, 3, fallback));

    public float[] Sizes(string name, int count, float? fallback = null) =>
        Numbers(name, count, fallback) is var sizes && sizes.Min() > 0 ? sizes : throw Fault($"\"{name}\" must be above 0.");

    public float Size(string name, float? fallback = null) => Sizes(name, 1, fallback)[0];

    /// <summary>
    /// The remainder by 1 turns away fractions: 2.5 leaves .5. The fallback has to pass the same
    /// tests.
    /// </summary>
    public int Count(string name, int max, int? fallback = null) =>
        Number(name, fallback) is var count && count >= 1 && count <= max && count % 1 == 0
            ? (int)count
            : throw Fault($"\"{name}\" is a whole number from 1 to {max}.");

    /// <summary>
    /// TryParse also accepts numbers, even undefined ones such as 7, so IsDefined is needed too. An
    /// absent attribute gives the fallback, an empty one a fault.
    /// </summary>
    public T Choice<T>(string name, T fallback)
        where T : struct, Enum =>
        Text(name) is not { } word ? fallback
        : Enum.TryParse<T>(word, ignoreCase: true, out var choice) && Enum.IsDefined(choice) ? choice
        : throw Fault($"\"{name}\" is one of {string.Join(", ", Enum.GetNames<T>()).ToLowerInvariant()}, not \"{word}\".");

    /// <summary>The path of the asset that an attribute names.</summary>
    public string? Path(string name) => Text(name) is { } path ? BundledFile.Resolve(Content.Xml.SourceOf(element), path) : null;

    /// <summary>Call when everything has been read.</summary>
    public void CheckAllRead()
    {
        // Optional attributes count as read even when absent, so the message can list them.
        if (element.Attributes().FirstOrDefault(attribute => !_read.Contains(attribute.Name.LocalName)) is { } unknown)
            throw Fault($"{Kind} has no \"{unknown.Name}\"; it takes {string.Join(", ", _read.Order())}.");
    }

    public ContentException Fault(string message) => Content.Xml.Fault(element, message);
}
