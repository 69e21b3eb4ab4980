using System;
using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Analysers;

/// <summary>
/// The app and the fishing game have three floors, each a folder of the project: what is known, what stands on stage, what windows show.
/// Code names only what lies on its own floor or below, so that each floor can be read and tested without those above it.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class FloorAnalyser : DiagnosticAnalyzer
{
    private static readonly string[] Floors = ["State", "Stage", "Windows"];

    private static readonly DiagnosticDescriptor Rule = new(
        "FLOOR001",
        "A floor knows nothing of those above it",
        "'{0}' lies above the floor '{1}', on which this code stands",
        "Order",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Rule);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterCompilationStartAction(start =>
        {
            if (start.Compilation.AssemblyName is "Tesmira.Features" or "Tesmira.Fishing")
                start.RegisterSyntaxNodeAction(Check, SyntaxKind.IdentifierName, SyntaxKind.GenericName);
        });
    }

    private static void Check(SyntaxNodeAnalysisContext context)
    {
        var floor = FloorOf(context.Node.SyntaxTree);
        if (floor < 0 || floor >= Floors.Length - 1 || ((SimpleNameSyntax)context.Node).IsVar)
            return;
        var named = context.SemanticModel.GetSymbolInfo(context.Node, context.CancellationToken).Symbol;
        var type = named as INamedTypeSymbol ?? named?.ContainingType;
        // Comments may point up. The compiler does not read their names, but editors do.
        if (
            type?.DeclaringSyntaxReferences.FirstOrDefault() is { } declared
            && FloorOf(declared.SyntaxTree) > floor
            && !context.Node.IsPartOfStructuredTrivia()
        )
            context.ReportDiagnostic(Diagnostic.Create(Rule, context.Node.GetLocation(), type.Name, Floors[floor]));
    }

    /// <summary>What lies in none of the three folders, such as the list of all installers, stands above them. -1 for generated code.</summary>
    private static int FloorOf(SyntaxTree file)
    {
        var folders = file.FilePath.Split('/', '\\');
        var projects = Array.LastIndexOf(folders, "src");
        if (projects < 0 || folders[projects + 2] == "obj")
            return -1;
        var floor = Array.IndexOf(Floors, folders[projects + 2]);
        return floor < 0 ? Floors.Length : floor;
    }
}
