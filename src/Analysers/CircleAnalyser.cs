/*
 * Reports groups of classes that lead to one another by name once they grow beyond a limit. During
 * the analysis RecordUse notes which classes of the same assembly each class names; at the end of
 * the compilation Check gives this graph to CircleSearch and reports the circles that are too
 * large. Recording may run on several threads at once, hence the concurrent dictionaries. The
 * search begins only after it and runs on one thread, so plain collections do there.
 */
using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;
using Names = System.Collections.Concurrent.ConcurrentDictionary<Microsoft.CodeAnalysis.ISymbol, byte>;

namespace Analysers;

/// <summary>
/// Limits how many classes of the app may name each other in a circle, since these can only be understood, tested and changed together.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class CircleAnalyser : DiagnosticAnalyzer
{
    /// <summary>
    /// A circle of 19 still passes; one of 20 is an error.
    /// </summary>
    public const int MaxClasses = 19;

    private static readonly DiagnosticDescriptor Rule = new(
        "CIRCLE001",
        "No large circle of classes",
        "{0} classes name each other in a circle, more than the {1} that are allowed; take one of the newest references away: {2}",
        "Order",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true,
        customTags: WellKnownDiagnosticTags.CompilationEnd
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Rule);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterCompilationStartAction(start =>
        {
            if (start.Compilation.AssemblyName is not ("Tesmira.Features" or "Tesmira.Fishing" or "Tesmira.Worlds"))
                return;
            // Most names are compared as text only: nine out of ten can't be a class of the app, so their symbols aren't looked up.
            var classes = new HashSet<string>(start.Compilation.GetSymbolsWithName(_ => true, SymbolFilter.Type).Select(type => type.Name));
            // Leads from each class to those it names. The inner dictionary serves as a concurrent
            // set, whose byte values mean nothing. It is made per compilation, so nothing is
            // carried over to the next.
            var references = new ConcurrentDictionary<ISymbol, Names>(SymbolEqualityComparer.Default);
            start.RegisterSyntaxNodeAction(
                node =>
                {
                    // The cheap comparison of text comes first. Names in documentation comments
                    // don't count as uses.
                    if (classes.Contains(((SimpleNameSyntax)node.Node).Identifier.ValueText) && !node.Node.IsPartOfStructuredTrivia())
                        RecordUse(node, references);
                },
                SyntaxKind.IdentifierName,
                SyntaxKind.GenericName
            );
            start.RegisterCompilationEndAction(end => Check(end, references));
        });
    }

    private static void RecordUse(SyntaxNodeAnalysisContext context, ConcurrentDictionary<ISymbol, Names> references)
    {
        // A symbol outside any class, such as a namespace, gives null, and then nothing is
        // recorded.
        var user = ClassOf(context.ContainingSymbol);
        var used = ClassOf(context.SemanticModel.GetSymbolInfo(context.Node, context.CancellationToken).Symbol);
        // The text may match a class of another assembly, so the symbol's assembly decides. A
        // class that names itself is recorded too, which changes no circle.
        if (user is not null && used is not null && SymbolEqualityComparer.Default.Equals(used.ContainingAssembly, context.Compilation.Assembly))
            references.GetOrAdd(user, static _ => new Names(SymbolEqualityComparer.Default))[used] = 0;
    }

    /// <summary>The class of a symbol. Nested classes count as the outermost one.</summary>
    private static INamedTypeSymbol? ClassOf(ISymbol? symbol)
    {
        // A member stands for the type that declares it, so a call of a static method counts as a
        // use of its class.
        var type = symbol as INamedTypeSymbol ?? symbol?.ContainingType;
        while (type?.ContainingType is { } outer)
            type = outer;
        // Makes Pool<int> and Pool<string> the same class in the graph.
        return type?.OriginalDefinition;
    }

    private static void Check(CompilationAnalysisContext context, ConcurrentDictionary<ISymbol, Names> references)
    {
        foreach (var circle in new CircleSearch(references).Find().Where(circle => circle.Count > MaxClasses))
        {
            // Sorted, because the order within a circle depends on where the search happened to
            // enter it.
            var names = circle.Select(type => type.Name).OrderBy(name => name, StringComparer.Ordinal);
            context.ReportDiagnostic(Diagnostic.Create(Rule, circle[0].Locations[0], circle.Count, MaxClasses, string.Join(", ", names)));
        }
    }

    /// <summary>Tarjan's search for strongly connected components.</summary>
    private sealed class CircleSearch(ConcurrentDictionary<ISymbol, Names> references)
    {
        /// <summary>
        /// The order of the first visit, from 0, or int.MaxValue once the circle of the class is
        /// finished. Entries are overwritten but not removed, so Count is always the next unused
        /// number.
        /// </summary>
        private readonly Dictionary<ISymbol, int> _numbers = new(SymbolEqualityComparer.Default);
        /// <summary>
        /// Visited classes whose circle is not finished yet, in the order of visits. A finished
        /// circle is therefore the tail of this list.
        /// </summary>
        private readonly List<ISymbol> _open = [];
        private readonly List<List<ISymbol>> _circles = [];

        public List<List<ISymbol>> Find()
        {
            // One visit covers all that a class leads to; the loop starts again only for classes
            // not reached so far.
            foreach (var type in references.Keys)
                if (!_numbers.ContainsKey(type))
                    Visit(type);
            return _circles;
        }

        /// <returns>The lowest number among the open classes that this one leads to.</returns>
        private int Visit(ISymbol type)
        {
            var number = _numbers.Count;
            var lowest = number;
            var firstOpen = _open.Count;
            _numbers[type] = number;
            _open.Add(type);
            // A class that names no other may have no entry. It becomes a circle of one.
            if (references.TryGetValue(type, out var uses))
                foreach (var used in uses.Keys)
                    lowest = Math.Min(lowest, _numbers.TryGetValue(used, out var known) ? known : Visit(used));
            // Leads back to an earlier class, so it stays open for that one to collect. If A and B
            // name each other, A gets 0 and B gets 1; B returns 0 here, and A, whose lowest is its
            // own 0, closes both.
            if (lowest < number)
                return lowest;
            var circle = _open.GetRange(firstOpen, _open.Count - firstOpen);
            _open.RemoveRange(firstOpen, circle.Count);
            // Classes of a finished circle no longer count for the others.
            foreach (var closed in circle)
                _numbers[closed] = int.MaxValue;
            _circles.Add(circle);
            // Leaves the caller's minimum as it is, since this class leads to nothing that is
            // still open.
            return int.MaxValue;
        }
    }
}
