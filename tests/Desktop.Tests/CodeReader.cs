/*
 * Decodes the IL of compiled methods, so that tests can search code for what it uses. MethodsOf
 * gathers the methods of an assembly that have a body, and Read walks lazily through the bytes of
 * one, resolving the operands that name something. A method without a body makes Read throw once
 * it is enumerated.
 */
using System.Buffers.Binary;
using System.Reflection;
using System.Reflection.Emit;

namespace Tesmira.Desktop;

/// <summary>Lists what compiled methods call and name, for tests that ask who uses what.</summary>
internal static class CodeReader
{
    private static readonly Dictionary<short, OpCode> Codes = typeof(OpCodes)
        .GetFields()
        .Select(static field => (OpCode)field.GetValue(null)!)
        .ToDictionary(static code => code.Value);

    /// <summary>All methods with a body of the assembly, those of closures and async methods included.</summary>
    public static IEnumerable<MethodBase> MethodsOf(Assembly assembly)
    {
        const BindingFlags All =
            BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.Instance | BindingFlags.DeclaredOnly;
        return assembly
            .GetTypes()
            .SelectMany(static type => type.GetMethods(All).Concat<MethodBase>(type.GetConstructors(All)))
            .Where(static method => method.GetMethodBody() is not null);
    }

    /// <summary>The members, types and texts that the method names, in order.</summary>
    public static IEnumerable<(OpCode Code, object Named)> Read(MethodBase method)
    {
        var bytes = method.GetMethodBody()!.GetILAsByteArray()!;
        // Tokens in generic code may refer to type parameters, which resolve only with these
        // arguments. A constructor is not a generic method, and asking it for arguments would
        // throw.
        var ofType = method.DeclaringType!.IsGenericType ? method.DeclaringType.GetGenericArguments() : null;
        var ofMethod = method.IsGenericMethod ? method.GetGenericArguments() : null;
        for (var at = 0; at < bytes.Length; )
        {
            var isLong = bytes[at] == OpCodes.Prefix1.Value;
            // Codes of two bytes start with 0xFE: the bytes FE 01 become the key 0xFE01.
            var code = Codes[isLong ? (short)(0xFE00 | bytes[at + 1]) : bytes[at]];
            at += code.Size;
            // After a last ret fewer than four bytes are left; 0 does then, as no operand needs
            // the token.
            var token = at + 4 <= bytes.Length ? BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(at)) : 0;
            if (code.OperandType == OperandType.InlineString)
                yield return (code, method.Module.ResolveString(token));
            else if (code.OperandType is OperandType.InlineMethod or OperandType.InlineField or OperandType.InlineType or OperandType.InlineTok)
                yield return (code, method.Module.ResolveMember(token, ofType, ofMethod)!);
            // For a switch the token counts the targets, so three take 4 + 4 * 3 = 16 bytes. A
            // wrong length would make the loop read operands as codes.
            at += code.OperandType switch
            {
                OperandType.InlineNone => 0,
                OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar => 1,
                OperandType.InlineVar => 2,
                OperandType.InlineI8 or OperandType.InlineR => 8,
                OperandType.InlineSwitch => 4 + 4 * token,
                _ => 4,
            };
        }
    }
}
