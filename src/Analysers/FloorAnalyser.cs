using System;
using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Analysers;

/// <summary>
/// The app has three floors, each a folder of its project: what is known, what stands on stage, what windows show.
/// Code names only what lies on its own floor or below, so that each floor can be read and tested without those above it.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class FloorAnalyser : DiagnosticAnalyzer
{
    private static readonly string[] Floors = ["State", "Stage", "Windows"];

    private static readonly DiagnosticDescriptor Rule = new(
        "FLOOR001",
        "A floor knows nothing of those above it",
        "'{0}' lies on the floor '{1}', above this one",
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
            if (start.Compilation.AssemblyName == "Tesmira.Features")
                start.RegisterSyntaxNodeAction(Check, SyntaxKind.IdentifierName, SyntaxKind.GenericName);
        });
    }

    private static void Check(SyntaxNodeAnalysisContext context)
    {
        var floor = FloorOf(context.Node.SyntaxTree);
        if (floor < 0 || floor == Floors.Length - 1 || ((SimpleNameSyntax)context.Node).IsVar)
            return;
        var named = context.SemanticModel.GetSymbolInfo(context.Node, context.CancellationToken).Symbol;
        var type = named as INamedTypeSymbol ?? named?.ContainingType;
        if (type?.DeclaringSyntaxReferences.FirstOrDefault() is { } declared && FloorOf(declared.SyntaxTree) is var other && other > floor)
            context.ReportDiagnostic(Diagnostic.Create(Rule, context.Node.GetLocation(), type.Name, Floors[other]));
    }

    /// <summary>-1 for what belongs to none, such as the list of all installers.</summary>
    private static int FloorOf(SyntaxTree file)
    {
        var folders = file.FilePath.Split('/', '\\');
        var project = Array.LastIndexOf(folders, "App");
        return project < 0 ? -1 : Array.IndexOf(Floors, folders[project + 1]);
    }
}
