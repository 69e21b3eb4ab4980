/*
 * Compiles the given texts in memory as a library with nullable checks on, and runs one analyser
 * over them. Tests get back only the ids of its findings, so they compare plain lists of strings.
 */
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;

/// <summary>Runs an analyser on a few lines of code.</summary>
internal static class Rules
{
    /// <summary>What the rule finds, in the order of the lines.</summary>
    /// <param name="files">Each a path and its text.</param>
    public static async Task<IEnumerable<string>> FindAsync(DiagnosticAnalyzer rule, string assembly, params (string Path, string Text)[] files)
    {
        var compilation = CSharpCompilation.Create(
            assembly,
            files.Select(file => CSharpSyntaxTree.ParseText(file.Text, path: file.Path)),
            References,
            new CSharpCompilationOptions(OutputKind.DynamicallyLinkedLibrary, nullableContextOptions: NullableContextOptions.Enable)
        );
        // Code that does not compile fails the test here, so a rule cannot seem to pass by finding
        // nothing in it. Warnings are let through.
        Assert.Empty(compilation.GetDiagnostics().Where(fault => fault.Severity == DiagnosticSeverity.Error));
        var found = await compilation.WithAnalyzers(ImmutableArray.Create(rule)).GetAnalyzerDiagnosticsAsync();
        return found.OrderBy(fault => fault.Location.SourceSpan.Start).Select(fault => fault.Id);
    }

    /// <summary>
    /// The running host lists the full paths of its platform assemblies in this setting, so the
    /// test code compiles against the same framework.
    /// </summary>
    public static IEnumerable<MetadataReference> References =>
        ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!)
            .Split(Path.PathSeparator)
            .Where(path => Path.GetFileName(path).StartsWith("System."))
            .Select(path => MetadataReference.CreateFromFile(path));
}
