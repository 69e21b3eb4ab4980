using System.Collections;
using System.Reflection;
using System.Text.RegularExpressions;

namespace Tesmira.Desktop;

/// <summary>Some code must switch on every button that a template switches off.</summary>
public partial class HiddenElementTests
{
    /// <summary>Within how many instructions after reading a member the code must switch it on to be found.</summary>
    private const int Reach = 30;

    private const BindingFlags Members = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>What stays hidden on purpose, with the reason.</summary>
    private static readonly Dictionary<string, string> Kept = new()
    {
        ["Buttons"] = "a piece of the dialogs' frame that some leave out",
        ["CancelButton"] = "a notice has one button",
        ["ButtonParameter"] = "no gift brings points",
        ["CameraChangeToggle"] = "a sample world has one view",
        ["DummyButton"] = "a model, of which copies are made",
        ["GiftDebugButton"] = "for developers",
        ["GiftDebugPanel"] = "for developers",
        ["Measured"] = "what the beach's scripts measure, for developers",
        ["Requests"] = "what a script of the beach can ask for, for developers",
        ["JumpButton"] = "nobody jumps in a sample world",
        ["OkButton"] = "the question before quitting has buttons of its own",
        ["RoomBuildButton"] = "on air the menu has it",
        ["LiveCard"] = "ProfileSheet finds it by its name",
        ["RowButton"] = "RowSheet finds it by its name",
        ["WhoButton"] = "StreamingDetails finds it by its name",
        ["ItemInventoryButton"] = "no gift brings items",
    };

    [Fact]
    public void Every_button_that_starts_hidden_can_be_shown()
    {
        var hidden = AllTemplates.HiddenForGood.Except(Kept.Keys).ToArray();
        Assert.True(hidden is [], "Nobody can switch these on:\n" + string.Join('\n', hidden));
    }

    /// <summary>The names of buttons, and of what holds some, that the templates switch off and no code switches on.</summary>
    internal static IReadOnlyList<string> FindHiddenForGood(IEnumerable<ObjectTemplate> templates, Assembly[] assemblies)
    {
        var code = new Activations(assemblies);
        var hidden = new SortedSet<string>(StringComparer.Ordinal);
        // A template may hold an object that only a component of another template, which uses it, switches on.
        var shown = new HashSet<string>();
        foreach (var template in templates)
        {
            var root = template.Root;
            var inactive = root.SelfAndBelow().Where(part => !part.Active && part != root && IsForUse(part) && !code.ShowsItself(part)).ToHashSet();
            if (inactive.Count == 0)
                continue;
            foreach (var component in root.GetAllBelow<Component>(inactiveToo: true))
            foreach (var (member, target) in Named(component))
                if (code.Activates(member) && inactive.Remove(target))
                    shown.Add(target.Name);
            hidden.UnionWith(inactive.Select(static part => part.Name));
        }
        hidden.ExceptWith(shown);
        return [.. hidden];
    }

    private static bool IsForUse(SceneObject part) => part.GetBelow<Control>(inactiveToo: true) is not null;

    /// <summary>The objects to which the authored members of a component lead, and which member it is.</summary>
    private static IEnumerable<(MemberInfo Member, SceneObject Target)> Named(Component component)
    {
        for (var type = component.GetType(); type != typeof(Component); type = type.BaseType!)
            foreach (var member in type.GetMembers(Members).Where(static member => member.IsDefined(typeof(AuthoredAttribute))))
            {
                var value = member is FieldInfo field ? field.GetValue(component) : ((PropertyInfo)member).GetValue(component);
                foreach (var item in value is IEnumerable list and not string ? list : new[] { value })
                    if (item is SceneObject part)
                        yield return (member, part);
                    else if (item is Component { } named && named != component)
                        yield return (member, named.Owner);
            }
    }

    /// <summary>What compiled code switches on.</summary>
    private sealed partial class Activations
    {
        private readonly HashSet<string> _members = [];
        private readonly HashSet<Type> _shown = [];

        public Activations(Assembly[] assemblies)
        {
            var methods = assemblies
                .SelectMany(CodeReader.MethodsOf)
                .Select(static method => (Method: method, Named: CodeReader.Read(method).Select(static read => read.Named).ToArray()))
                .ToArray();
            var setActive = typeof(SceneObject).GetProperty(nameof(SceneObject.Active))!.SetMethod!;
            var activators = new HashSet<string> { KeyOf(setActive) };
            // Calls are followed through two methods, which is enough: Show calls ShowFor, and that sets it.
            for (var step = 0; step < 2; step++)
                activators.UnionWith(methods.Where(method => method.Named.Any(IsActivator)).Select(static method => KeyOf(method.Method)).ToArray());

            var showing = methods.Where(method => method.Named.Contains(setActive)).Select(static method => method.Method.DeclaringType!).ToHashSet();
            _shown.UnionWith(assemblies.SelectMany(static assembly => assembly.GetTypes()).Where(IsShown));

            foreach (var (_, named) in methods)
                for (var at = 0; at < named.Length; at++)
                    if (KeyOfMember(named[at]) is { } member && named.Skip(at + 1).Take(Reach).Any(IsActivator))
                        _members.Add(member);

            bool IsShown(Type type)
            {
                for (var above = type; above != typeof(Component) && above != null; above = above.BaseType)
                    if (showing.Contains(above.IsGenericType ? above.GetGenericTypeDefinition() : above))
                        return type.IsSubclassOf(typeof(Component)) && !type.IsSubclassOf(typeof(Control));
                return false;
            }

            bool IsActivator(object named) => named is MethodBase called && activators.Contains(KeyOf(called));
        }

        public bool Activates(MemberInfo member) => _members.Contains(KeyOf(member.DeclaringType!, member.Name));

        /// <summary>Whether a component on the object activates something, as a card does that is shown.</summary>
        public bool ShowsItself(SceneObject part) => part.GetAll<Component>().Any(component => _shown.Contains(component.GetType()));

        private static string? KeyOfMember(object named) =>
            named switch
            {
                FieldInfo field => KeyOf(field.DeclaringType!, field.Name),
                MethodBase { IsSpecialName: true } getter when getter.Name.StartsWith("get_", StringComparison.Ordinal) => KeyOf(
                    getter.DeclaringType!,
                    getter.Name[4..]
                ),
                _ => null,
            };

        /// <summary>Of closures and async methods it is the method that they were written in.</summary>
        private static string KeyOf(MethodBase method)
        {
            var type = method.DeclaringType!;
            var written = Written().Match(method.Name) is { Success: true } inner ? inner : Written().Match(type.Name);
            while (type.DeclaringType != null && type.Name.Contains('<'))
                type = type.DeclaringType;
            return $"{type.Name}.{(written.Success ? written.Groups[1].Value : method.Name)}";
        }

        /// <summary>A field and the property that hands it out count as one.</summary>
        private static string KeyOf(Type type, string member) =>
            $"{type.Name}.{(Written().Match(member) is { Success: true } own ? own.Groups[1].Value : member).TrimStart('_')}".ToUpperInvariant();

        [GeneratedRegex("^<(.+?)>")]
        private static partial Regex Written();
    }
}
