using System.Reflection;
using System.Reflection.Emit;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using Engine;
using Tesmira.Avatars;
using Tesmira.Core;

namespace Tesmira.Content;

/// <summary>
/// A hash that changes whenever the code of a generator does: its class and all our classes that it reaches. It is taken from the
/// compiled code that runs, so no list of files can be forgotten, and comments or the path of the checkout change nothing.
/// </summary>
internal sealed partial class CodeHash
{
    private const BindingFlags Declared =
        BindingFlags.DeclaredOnly | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static;

    private static readonly Assembly[] Drawing = [typeof(AppHost).Assembly, typeof(CharacterView).Assembly];
    private static readonly Assembly[] Ours = [typeof(CodeHash).Assembly, typeof(AppSetup).Assembly, .. Drawing];
    private static readonly Lazy<Dictionary<short, OperandType>> Operands = new(() =>
        typeof(OpCodes).GetFields().Select(field => (OpCode)field.GetValue(null)!).ToDictionary(code => code.Value, code => code.OperandType)
    );

    private readonly Dictionary<Type, (string Hash, HashSet<Type> Reaches)> _types = [];

    /// <summary>Identifies this build of the code: while it stays the same, so do all hashes.</summary>
    public static string Build => Hash(string.Join(' ', Ours.Select(assembly => assembly.ManifestModule.ModuleVersionId)) + Libraries);

    /// <summary>A library can change while our own assemblies stay as they are.</summary>
    private static string Libraries =>
        string.Join(' ', Ours.SelectMany(assembly => assembly.GetReferencedAssemblies()).Select(name => name.FullName).Distinct().Order());

    /// <param name="draws">Whether it starts the engine: then all components, which templates may name, and the engine's shaders count, too.</param>
    public string Of(Type generator, bool draws)
    {
        var components = draws ? Drawing.SelectMany(assembly => assembly.GetTypes()).Where(typeof(EngineObject).IsAssignableFrom) : [];
        var reached = components.Append(generator).ToHashSet();
        var waiting = new Queue<Type>(reached);
        while (waiting.TryDequeue(out var type))
            foreach (var next in Read(type).Reaches.Where(reached.Add))
                waiting.Enqueue(next);
        var hashes = reached.Select(type => Read(type).Hash).Order(StringComparer.Ordinal);
        return Hash(string.Concat(hashes.Concat(draws ? EngineFiles() : [])) + Libraries);
    }

    private static IEnumerable<string> EngineFiles() =>
        from name in Drawing[0].GetManifestResourceNames().Order(StringComparer.Ordinal)
        select Convert.ToHexString(SHA256.HashData(Drawing[0].GetManifestResourceStream(name)!));

    private (string Hash, HashSet<Type> Reaches) Read(Type type)
    {
        if (_types.TryGetValue(type, out var known))
            return known;
        var text = new StringBuilder();
        var reaches = new HashSet<Type>();
        foreach (var related in type.GetNestedTypes(Declared).Concat(type.GetInterfaces()).Append(type.BaseType).Append(type))
            Note(related);
        foreach (var field in type.GetFields(Declared))
        {
            Note(field.FieldType);
            text.Append(field.Name).Append(field.IsLiteral ? field.GetRawConstantValue() : null);
        }
        foreach (var method in type.GetMethods(Declared).Concat<MethodBase>(type.GetConstructors(Declared)))
        {
            text.Append(method);
            foreach (var step in Instructions(method))
                if (step is MemberInfo member)
                    Note(member);
                else
                    text.Append(step).Append(' ');
        }
        return _types[type] = (Hash(PathHash().Replace(text.ToString(), "")), reaches);

        void Note(MemberInfo? member)
        {
            text.Append(member).Append('\n');
            if (member is not Type used)
            {
                // The compiler's table of constant data is shared by all classes; each field's name is the hash of its bytes.
                if (member?.DeclaringType is { Name: not "<PrivateImplementationDetails>" } owner)
                    Note(owner);
                foreach (var argument in (member as MethodInfo)?.GetGenericArguments() ?? [])
                    Note(argument);
            }
            else if (used.HasElementType)
                Note(used.GetElementType());
            else if (used.IsConstructedGenericType)
                foreach (var part in used.GenericTypeArguments.Append(used.GetGenericTypeDefinition()))
                    Note(part);
            else if (!used.IsGenericParameter && !used.IsFunctionPointer && (used.Assembly == type.Assembly || Ours.Contains(used.Assembly)))
                reaches.Add(used);
        }
    }

    /// <summary>A method's body, with metadata tokens replaced by what they stand for: their numbers shift with every change elsewhere.</summary>
    private static IEnumerable<object?> Instructions(MethodBase method)
    {
        var code = method.GetMethodBody()?.GetILAsByteArray() ?? [];
        var ofType = method.DeclaringType!.GetGenericArguments();
        var ofMethod = (method as MethodInfo)?.GetGenericArguments();
        for (var position = 0; position < code.Length; )
        {
            // 0xFE begins the operations that have two bytes.
            short operation = code[position++];
            if (operation == 0xfe)
                operation = (short)(0xfe00 | code[position++]);
            var operand = Operands.Value[operation];
            var size = operand switch
            {
                OperandType.InlineNone => 0,
                OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar => 1,
                OperandType.InlineVar => 2,
                OperandType.InlineI8 or OperandType.InlineR => 8,
                OperandType.InlineSwitch => 4 + 4 * BitConverter.ToInt32(code, position),
                _ => 4,
            };
            yield return operation;
            yield return operand switch
            {
                OperandType.InlineSig => null,
                OperandType.InlineString => method.Module.ResolveString(BitConverter.ToInt32(code, position)),
                OperandType.InlineField or OperandType.InlineMethod or OperandType.InlineType or OperandType.InlineTok => method.Module.ResolveMember(
                    BitConverter.ToInt32(code, position),
                    ofType,
                    ofMethod
                ),
                _ => Convert.ToHexString(code, position, size),
            };
            position += size;
        }
    }

    private static string Hash(string text) => SourceHash.Of(text);

    /// <summary>What the compiler puts into the names of generated classes, from the path of their file.</summary>
    [GeneratedRegex("(?<=>)F[0-9A-F]{64}(?=__)")]
    private static partial Regex PathHash();
}
